import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { SubscriptionPlan } from '#domain/subscription/subscription-plan';

/** What somebody has subscribed to, in words. */
@Component({
  selector: 'app-subscription-plan',
  imports: [TranslatePipe],
  template: `
    @for (row of rows(); track row.label) {
      <p>{{ row.label | translate }}: {{ row.value }}</p>
    }
  `,
  styles: `
    p {
      margin: 0;
      color: var(--ink-soft);
      font-size: var(--text-s);
    }
  `,
})
export class SubscriptionPlanComponent {
  readonly plan = input.required<SubscriptionPlan>();

  protected readonly rows = computed(() => {
    const { type, qtyPerDay, deliveryDays, deliveryDates, totalWeeks, totalMonths, totalDeliveries } =
      this.plan();
    return [
      { label: 'USER_CART.quantity_per_day', value: qtyPerDay },
      { label: 'USER_CART.total_selected_days', value: deliveryDays?.length },
      { label: 'USER_CART.total_selected_dates', value: deliveryDates?.length },
      { label: 'USER_CART.total_weeks', value: type === 'weekly' && totalWeeks },
      { label: 'USER_CART.total_months', value: type === 'monthly' && totalMonths },
      { label: 'USER_CART.total_deliveries', value: totalDeliveries },
    ].filter(({ value }) => value);
  });
}
