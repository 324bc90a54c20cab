import { Component, computed, DestroyRef, inject, input, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Service } from '#domain/service/service';
import { findRequestObstacle, type ServiceRequest } from '#domain/service/service-request';
import { Documents } from '#app/platform/cloud/documents';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { RefreshTimer } from '#app/platform/signals/refresh-timer';
import { timeLabels } from '../order/order-obstacles/time-labels.ts';
import { StatusChipComponent } from '../ui/status-chip/status-chip.component.ts';

/** A mark for staff on a request whose time has passed or was closed before they have completed it. */
@Component({
  selector: 'app-request-obstacle',
  imports: [StatusChipComponent, TranslatePipe],
  template: `
    @if (label(); as label) {
      <app-status-chip tone="bad">{{ label | translate }}</app-status-chip>
    }
  `,
})
export class RequestObstacleComponent {
  readonly request = input.required<ServiceRequest>();

  private readonly clock = inject(ServerClock);
  private readonly timer = inject(RefreshTimer);
  private readonly timeZone = inject(ConfigService).environment.timeZone;
  private readonly services = signal<readonly WithId<Service>[]>([]);
  protected readonly label = computed(() => {
    this.timer.tick();
    const service = this.services().find(({ id }) => id === this.request().serviceId);
    const obstacle = findRequestObstacle(this.request(), service, this.clock.now(), this.timeZone);
    return obstacle && timeLabels[obstacle];
  });

  constructor() {
    // All marks share one live query.
    const subscription = inject(Documents).watch('services', {}, services => this.services.set(services));
    inject(DestroyRef).onDestroy(() => subscription.stop());
  }
}
