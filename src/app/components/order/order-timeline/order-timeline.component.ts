import { Component, computed, input } from '@angular/core';
import type { Order } from '#domain/order/order';
import { isOpenOrder, regularSteps, voidedStatuses } from '#domain/order/order-status';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalDatePipe } from '../../ui/pipes/local-date.pipe.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/** The statuses that an order has reached, with their times, and the ones still ahead of it. */
@Component({
  selector: 'app-order-timeline',
  imports: [LocalDatePipe, OrderSectionComponent, TranslatePipe],
  template: `
    @if (order().timeline) {
      <app-order-section [heading]="'USER_ORDER_DETAILS.order_tracking' | translate">
        <ol>
          @for (step of steps(); track step.label) {
            <li [class.reached]="step.time" [class.failed]="step.isFailure">
              {{ step.label | translate }}
              @if (step.time) {
                <small>{{ step.time | localDate: 'd MMM yyyy, h:mm a' }}</small>
              }
            </li>
          }
        </ol>
      </app-order-section>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    ol {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      --step-color: var(--color-inactive);
      position: relative;
      display: flex;
      align-items: center;
      gap: var(--space-m);
      min-block-size: 34px;
      color: var(--color-text-muted);
    }
    .reached {
      --step-color: var(--good);
      color: var(--color-text);
      font-weight: 600;
    }
    .failed {
      --step-color: var(--bad);
    }
    li::before {
      content: '';
      z-index: 1;
      flex: none;
      inline-size: 14px;
      block-size: 14px;
      border-radius: var(--radius-full);
      background: var(--step-color);
    }
    /* The line from the previous step. */
    li + li::after {
      content: '';
      position: absolute;
      inset-block: -50% 50%;
      inset-inline-start: 6px;
      border-inline-start: 2px solid var(--step-color);
    }
    small {
      margin-inline-start: auto;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
      font-weight: 400;
    }
  `,
})
export class OrderTimelineComponent {
  readonly order = input.required<Pick<Order, 'status' | 'timeline'>>();

  protected readonly steps = computed(() => {
    const { status, timeline = {} } = this.order();
    // A closed order lists only what happened to it: one without goods is never dispatched.
    const steps = isOpenOrder({ status })
      ? regularSteps
      : [...regularSteps.filter(step => timeline[step] && step !== status), status];
    return steps.map(step => ({
      label:
        step === 'Pending'
          ? ('SHARED.placed' as const)
          : (`SHARED.${step.toLowerCase() as Lowercase<typeof step>}` as const),
      time: timeline[step]?.time,
      isFailure: voidedStatuses.includes(step),
    }));
  });
}
