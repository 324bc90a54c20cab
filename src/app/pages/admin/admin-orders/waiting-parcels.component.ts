import { Component, computed, effect, inject, input, output, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { PickDropOrder } from '#domain/pick-drop/pick-drop-order';
import { awaitsStaff } from '#domain/pick-drop/pickup-time';
import type { User } from '#domain/user/user';
import { screenBus } from '#app/bus/screen-bus';
import { PickDropCardComponent } from '#app/components/pick-drop/pick-drop-card.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { IsolatePipe } from '#app/components/ui/pipes/isolate.pipe';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { RefreshTimer } from '#app/platform/signals/refresh-timer';

/** The jobs that are not delivered yet, or the state of the request for them. */
export type WaitingJobs = readonly WithId<PickDropOrder>[] | 'failed' | 'retrying';

/** The parcels that staff have to see to, with the people whom they can call. Shows nothing if there are none. */
@Component({
  selector: 'app-waiting-parcels',
  imports: [IsolatePipe, LoadingStateComponent, PickDropCardComponent, StatusChipComponent, TranslatePipe],
  template: `
    @if (parcels().length || !known()) {
      <h2>{{ 'PICK_AND_DROP.pick_and_drop' | translate }}</h2>
      <div class="order-cards">
        @for (job of parcels(); track job.id) {
          <app-pick-drop-card [job]="job">
            <p>
              {{ 'CHAT_BOT.customer' | translate }}:
              <bdi>{{ job.user.name }}</bdi>
            </p>
            @if (!job.delivery.agentId) {
              <app-status-chip tone="bad">
                {{ 'ORDER_DETAILS.select_delivery_agent' | translate }}
              </app-status-chip>
            } @else {
              <p>
                {{ 'ORDER_DETAILS.delivery_agent' | translate }}:
                @if (agentOf(job); as agent) {
                  <bdi>{{ agent.name }}</bdi>
                  @if (agent.phoneNo) {
                    ({{ agent.phoneNo | isolate }})
                  }
                }
              </p>
            }
          </app-pick-drop-card>
        }
      </div>
      @if (!known()) {
        <app-loading-state [failed]="jobs() === 'failed'" (retry)="retry.emit()" />
      }
    }
  `,
  styles: `
    h2 {
      margin: 0 0 var(--space-s);
      font-size: var(--text-l);
    }
    p {
      margin: 0 0 var(--space-xs);
      text-align: start;
    }
  `,
})
export class WaitingParcelsComponent {
  readonly jobs = input.required<WaitingJobs>();
  readonly retry = output();

  private readonly bus = screenBus('admin-orders-page');
  private readonly clock = inject(ServerClock);
  private readonly timer = inject(RefreshTimer);
  private readonly timeZone = inject(ConfigService).environment.timeZone;

  protected readonly known = computed(() => {
    const jobs = this.jobs();
    return typeof jobs === 'string' ? undefined : jobs;
  });
  protected readonly parcels = computed(() => {
    this.timer.tick();
    return (this.known() ?? []).filter(job => awaitsStaff(job, this.clock.now(), this.timeZone));
  });
  private readonly agents = signal<readonly WithId<User>[]>([]);

  constructor() {
    this.bus.on('user:publishAllDeliveryAgents', agents => this.agents.set(agents));
    const hasAgents = computed(() => this.parcels().some(({ delivery }) => delivery.agentId));
    effect(() => {
      if (hasAgents()) this.bus.publish('user:getAllDeliveryAgents');
    });
  }

  protected readonly agentOf = ({ delivery }: PickDropOrder) =>
    this.agents().find(({ id }) => id === delivery.agentId);
}
