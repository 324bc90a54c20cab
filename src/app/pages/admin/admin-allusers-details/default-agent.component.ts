/*
 * Lists the active delivery agents and stores the one chosen for a user. The full list of agents
 * arrives over the bus and is narrowed to the active ones. The options are those plus the current
 * choice, if it is no longer among them. A new choice shows at once and goes back to the input's
 * value if saving fails.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { isActiveAgent } from '#domain/delivery/delivery-agent';
import type { User } from '#domain/user/user';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';
import { IonButton, NavController } from '#app/platform/ionic';
import { IonSelect, IonSelectOption } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Chooses the agent who delivers a user's orders. A choice is saved at once. */
@Component({
  selector: 'app-default-agent',
  imports: [ADMIN_KIT, IonButton, IonSelect, IonSelectOption, TranslatePipe],
  template: `
    @if (activeAgents(); as activeAgents) {
      <app-section heading="ADMIN_ALLUSERS_DETAILS.set_default_delivery_agent">
        @if (options().length) {
          <ion-select
            interface="popover"
            fill="outline"
            labelPlacement="stacked"
            [label]="'ADMIN_ALLUSERS_DETAILS.delivery_agent' | translate"
            [helperText]="isActive() ? '' : ('ADMIN_ALLUSERS_DETAILS.default_agent_inactive' | translate)"
            [value]="selectedId()"
            (ionChange)="onChangeDeliveryAgent($event.detail.value)"
          >
            <ion-select-option value="">
              {{ 'ADMIN_ALLUSERS_DETAILS.select_delivery_agent' | translate }}
            </ion-select-option>
            @for (agent of options(); track agent.id) {
              <ion-select-option [value]="agent.id">{{ agent.name }}</ion-select-option>
            }
          </ion-select>
        }
        @if (!activeAgents.length) {
          <ion-button fill="outline" (click)="onSetupDeliveryAgent()">
            {{ 'ADMIN_ALLUSERS_DETAILS.setup_delivery_agent' | translate }}
          </ion-button>
        }
      </app-section>
    } @else {
      <app-loading-state for="user:getAllDeliveryAgents" (retry)="load()" />
    }
  `,
})
export class DefaultAgentComponent {
  readonly uid = input.required<string>();
  readonly agentId = input.required<string>();

  /** Undefined while loading. */
  private readonly agents = signal<readonly WithId<User>[] | undefined>(undefined);
  /**
   * Stays undefined until the agents arrive, which keeps the template on its loading state. An
   * empty list is truthy there, so the section appears with the setup button.
   */
  protected readonly activeAgents = computed(() => this.agents()?.filter(isActiveAgent));
  /**
   * Follows `agentId` but can be set locally while a choice is being saved. An empty string stands
   * for no agent.
   */
  protected readonly selectedId = linkedSignal(() => this.agentId());
  /** Also lists a chosen agent who was blocked, deleted or got another role, so that staff can choose none instead. */
  protected readonly options = computed(() => {
    // With active agents a and b and the choice c, the options are c, a and b. The name of c comes
    // from the unfiltered list, with a dash if c is not in it at all.
    const [id, active = []] = [this.selectedId(), this.activeAgents()];
    if (!id || active.some(agent => agent.id === id)) return active;
    return [{ id, name: this.agents()?.find(agent => agent.id === id)?.name ?? '–' }, ...active];
  });
  /**
   * The lists differ in length only if the chosen agent had to be added: 3 options against 2
   * active agents means an inactive choice. With no choice they are equal, so no warning shows.
   */
  protected readonly isActive = computed(() => this.options().length === this.activeAgents()?.length);

  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('admin-allusers-details-page');
  private readonly navigation = inject(NavController);

  constructor() {
    // Both handlers are registered before `load` sends the request, so that an immediate reply is
    // not lost.
    this.bus.on('user:publishAllDeliveryAgents', agents => this.agents.set(agents));
    // Having no agents is a separate event. Without this handler the section would keep waiting
    // for a list.
    this.bus.on('user:noDeliveryAgents', () => this.agents.set([]));
    this.load();
  }

  /**
   * Also called by the retry of the loading state. The handlers stay in place, so it only has to
   * repeat the request.
   */
  protected load(): void {
    this.bus.publish('user:getAllDeliveryAgents');
  }

  protected async onChangeDeliveryAgent(agentId: string): Promise<void> {
    // Set before the request so that the select and its warning match the choice while it is being
    // saved.
    this.selectedId.set(agentId);
    const isSaved = await this.actions.send('user:setDefaultDeliveryAgentToUser', agentId, this.uid());
    // Choosing none sends an empty id and gets a neutral text, because no agent was assigned.
    const done = agentId ? 'ADMIN_ALLUSERS_DETAILS.delivery_agent_assigned_msg' : 'SHARED.data_saved';
    // Goes back to the current input rather than to a remembered value, so an update that arrived
    // during the request is kept.
    if (!this.actions.report(isSaved, done)) this.selectedId.set(this.agentId());
  }

  protected onSetupDeliveryAgent(): void {
    void this.navigation.navigateRoot('tabs/tabs/admin-allusers');
  }
}
