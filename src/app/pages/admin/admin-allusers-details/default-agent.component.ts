import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { isActiveAgent } from '#domain/delivery/delivery-agent';
import type { User } from '#domain/user/user';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';
import { IonButton, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Chooses the agent who delivers a user's orders. A choice is saved at once. */
@Component({
  selector: 'app-default-agent',
  imports: [ADMIN_KIT, IonButton, TranslatePipe],
  template: `
    @if (agents(); as agents) {
      <app-section heading="ADMIN_ALLUSERS_DETAILS.set_default_delivery_agent">
        @if (agents.length) {
          <app-select-field
            label="ADMIN_ALLUSERS_DETAILS.delivery_agent"
            [options]="agents"
            [value]="selectedId()"
            (valueChange)="onChangeDeliveryAgent($event)"
          />
        } @else {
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

  protected readonly agents = signal<readonly WithId<User>[] | undefined>(undefined);
  protected readonly selectedId = linkedSignal(() => this.agentId());

  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('admin-allusers-details-page');
  private readonly navigation = inject(NavController);

  constructor() {
    this.bus.on('user:publishAllDeliveryAgents', agents =>
      this.agents.set(agents.filter(agent => isActiveAgent(agent) || agent.id === this.agentId())),
    );
    this.bus.on('user:noDeliveryAgents', () => this.agents.set([]));
    this.load();
  }

  protected load(): void {
    this.bus.publish('user:getAllDeliveryAgents');
  }

  protected async onChangeDeliveryAgent(agentId: string): Promise<void> {
    this.selectedId.set(agentId);
    const isSaved = await this.actions.send('user:setDefaultDeliveryAgentToUser', agentId, this.uid());
    const done = agentId ? 'ADMIN_ALLUSERS_DETAILS.delivery_agent_assigned_msg' : 'SHARED.data_saved';
    if (!this.actions.report(isSaved, done)) this.selectedId.set(this.agentId());
  }

  protected onSetupDeliveryAgent(): void {
    void this.navigation.navigateRoot('tabs/tabs/admin-allusers');
  }
}
