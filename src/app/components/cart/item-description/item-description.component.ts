import { Component, computed, inject, input } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { IonIcon } from '#app/platform/ionic';
import { TimeFormat } from '#app/platform/labels/time-format';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/**
 * The name, color, pack and subscription plan of a cart or order item.
 * Set `--name-padding-end` to keep the name clear of a button placed next to it.
 */
@Component({
  selector: 'app-item-description',
  imports: [IonIcon, TranslatePipe],
  template: `
    @if (line().orderType === 'subscription') {
      <small>
        <ion-icon name="repeat" aria-hidden="true" />
        {{ 'SHARED.subscription' | translate }}
      </small>
    }
    <h3>
      <bdi>{{ line().name }}</bdi>
    </h3>
    @if (line().color?.name; as color) {
      <p>
        <bdi>{{ color }}</bdi>
      </p>
    }
    <p class="description" dir="auto">
      @if (line().membershipSettings?.plan?.months; as months) {
        {{ format.months(months) }}
      } @else if (line().pack?.variantType === 'pieces') {
        {{ 'SHARED.pieces' | translate: { count: line().description } }}
      } @else {
        {{ line().description }}
      }
    </p>
    @for (row of plan(); track row.label) {
      <p>{{ row.label | translate }}: {{ row.value }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    small {
      display: flex;
      align-items: center;
      gap: var(--space-xs);
      color: var(--info);
      font-weight: 600;
    }
    h3 {
      margin: 0;
      padding-inline-end: var(--name-padding-end, 0);
      font-size: var(--text-m);
      font-weight: 600;
      line-height: 1.3;
      overflow-wrap: anywhere;
    }
    p {
      margin: 0;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
    .description {
      margin-block-start: 2px;
      overflow: hidden;
      color: var(--color-text-muted);
      text-align: -webkit-match-parent; /* align LTR text with the page direction in RTL languages */
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class ItemDescriptionComponent {
  readonly line = input.required<CartItem>();

  protected readonly format = inject(TimeFormat);

  protected readonly plan = computed(() => {
    const { subData } = this.line();
    if (!subData) return [];
    const { type, qtyPerDay, deliveryDays, deliveryDates, totalWeeks, totalMonths, totalDeliveries } =
      subData;
    return (
      [
        { label: 'USER_CART.quantity_per_day', value: qtyPerDay },
        { label: 'USER_CART.total_selected_days', value: deliveryDays.length },
        { label: 'USER_CART.total_selected_dates', value: deliveryDates.length },
        { label: 'USER_CART.total_weeks', value: type === 'weekly' && totalWeeks },
        { label: 'USER_CART.total_months', value: type === 'monthly' && totalMonths },
        { label: 'USER_CART.total_deliveries', value: totalDeliveries },
      ] as const
    ).filter(({ value }) => value);
  });
}
