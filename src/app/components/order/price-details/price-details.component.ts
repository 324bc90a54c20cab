import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import type { Order, OrderAmounts } from '#domain/order/order';
import { deductedUnavailablePrice } from '#domain/order/order-balance';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import type { LabelOrText } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

interface Row {
  name: LabelOrText;
  amount: number;
  isDiscount?: boolean;
  isFree?: boolean;
  note?: string;
}

/** The price breakdown of an order and the total savings. The rows add up to the order total. */
@Component({
  selector: 'app-price-details',
  imports: [CurrencyPipe, TranslatePipe],
  templateUrl: './price-details.component.html',
  styleUrl: './price-details.component.css',
})
export class PriceDetailsComponent {
  readonly order = input.required<
    OrderAmounts & Pick<Order, 'storePickupObj'> & Pick<Order, 'unavailablePrice' | 'unavailableRefund'>
  >();
  /** For the details of a placed order: names the coupon and leaves out the savings. */
  readonly placed = input(false, { transform: booleanAttribute });
  /** Leaves out the delivery charge, because it cannot be calculated now. */
  readonly deliveryUnknown = input(false);

  private readonly config = inject(ConfigService);

  protected readonly rows = computed((): Row[] => {
    const order = this.order();
    const deliveryTax = order.deliveryGstObj.total;
    const { extraChargeOnOrder: extra, extraChargeOnPayment: surcharge, storePickupObj: pickup } = order;
    const optional: Row[] = [
      { name: 'ORDER_SUMMARY.offer_discount', amount: order.discountOnMrp, isDiscount: true },
      {
        name: 'ORDER_SUMMARY.coupon_discount',
        amount: order.couponDiscount,
        isDiscount: true,
        note: this.placed() ? order.couponName : '',
      },
      { name: 'ORDER_SUMMARY.membership_discount', amount: order.membershipDiscount, isDiscount: true },
      { name: extra?.name ? { text: extra.name } : 'ORDER_SUMMARY.extra_charge', amount: extra?.charge ?? 0 },
      {
        name: surcharge?.name ? { text: surcharge.name } : 'PAYMENT.gateway_charge',
        amount: surcharge?.charge ?? 0,
      },
      { name: { text: this.config.environment.taxType }, amount: order.defaultGst - deliveryTax },
    ];
    const unavailable = deductedUnavailablePrice(order);
    const delivery: Row =
      pickup.charges === undefined
        ? { name: 'ORDER_SUMMARY.delivery_charges', amount: order.delivery ?? 0, isFree: !order.delivery }
        : { name: 'ORDER_SUMMARY.store_pickup_charges', amount: pickup.charges };
    return [
      { name: 'ORDER_SUMMARY.total_mrp', amount: order.totalMrp - order.defaultGst + deliveryTax },
      ...optional.filter(({ amount }) => amount),
      ...(this.deliveryUnknown() ? [] : [delivery]),
      ...(unavailable
        ? [{ name: 'USER_ORDER_DETAILS.total_unavailable' as const, amount: unavailable, isDiscount: true }]
        : []),
    ];
  });

  protected readonly savings = computed(() => {
    const { discountOnMrp, couponDiscount, membershipDiscount } = this.order();
    return discountOnMrp + couponDiscount + membershipDiscount;
  });
}
