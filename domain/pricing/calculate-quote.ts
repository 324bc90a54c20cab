import type { DeliverySettings } from '../delivery/delivery-settings.ts';
import type { OrderLine } from '../order/order-line.ts';
import type { QuotedAmounts } from '../order/order-quote.ts';
import type { PaymentInfo } from '../settings/payment-settings.ts';
import type { StoreSettings } from '../settings/store-settings.ts';
import { deliveryTerms, type DeliveryDistance } from './delivery-charge.ts';
import { lowestTaxRate } from './line-amounts.ts';
import { orderTotals } from './order-totals.ts';

/** The shop settings that an order's price depends on. */
export interface PricingSettings {
  payment: Required<Pick<PaymentInfo, 'isGstApplicable' | 'defaultGst'>>;
  store: Pick<StoreSettings, 'extraCharge'>;
  /** The settings of the chosen delivery option. */
  delivery: Partial<DeliverySettings>;
}

export const isTaxed = ({ payment }: Pick<PricingSettings, 'payment'>) => payment.isGstApplicable;

/** Prices an order before coupon, membership and delivery method, which amountsToPay applies. */
export function calculateQuote(
  lines: readonly OrderLine[],
  pincode: string,
  settings: PricingSettings,
  kilometers?: DeliveryDistance,
): QuotedAmounts {
  const { isDeliverable, charge, freeFrom, minAmount, estimatedTime } = deliveryTerms(
    settings.delivery,
    pincode,
    lines,
    kilometers,
  );
  const isOnlyMembership = lines.length === 1 && lines[0]!.orderType === 'membership';
  const { deliveryCost, isDeliveryFree, ...totals } = orderTotals(lines, {
    isTaxed: isTaxed(settings),
    extraCharge: isOnlyMembership ? undefined : settings.store.extraCharge,
    deliveryCharge: isOnlyMembership ? 0 : charge,
    freeDeliveryFrom: freeFrom,
    deliveryTaxRate: settings.payment.defaultGst ? Number(settings.payment.defaultGst) : lowestTaxRate(lines),
  });
  const isPriced = kilometers !== 'unknown' || isDeliveryFree;
  const areaStatus = isPriced ? 'deliverable' : 'distance_unknown';
  return {
    products: [...lines],
    delivery: {
      deliveryCost,
      status: isOnlyMembership ? 'deliverable' : isDeliverable ? areaStatus : 'not_deliverable',
      freeDeliveryAmount: freeFrom,
      ...(minAmount !== undefined && { minAmount }),
      ...(estimatedTime && { estimatedDeliveryTime: estimatedTime }),
    },
    ...totals,
  };
}
