import { Component, input } from '@angular/core';
import type { ServiceRequestStatus } from '#domain/service/service-request';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { StatusChipComponent } from '../ui/status-chip/status-chip.component.ts';

/** The status of a service request as a chip. */
@Component({
  selector: 'app-request-status',
  imports: [StatusChipComponent, TranslatePipe],
  template: `
    @switch (status()) {
      @case ('Pending') {
        <app-status-chip tone="warn">{{ 'SERVICE_REQUESTS.pending' | translate }}</app-status-chip>
      }
      @case ('Completed') {
        <app-status-chip tone="good">{{ 'SERVICE_REQUESTS.status_completed' | translate }}</app-status-chip>
      }
    }
  `,
})
export class RequestStatusComponent {
  readonly status = input.required<ServiceRequestStatus>();
}
