import type { DeliverySettings } from '../delivery/delivery-settings.ts';
import type { OrderLine } from '../order/order-line.ts';
import type { OrderQuote } from '../order/order-quote.ts';
import type { PaymentInfo } from '../settings/payment-settings.ts';
import type { StoreSettings } from '../settings/store-settings.ts';
import { deliveryTerms } from './delivery-charge.ts';
import { orderTotals } from './order-totals.ts';

/** The shop's settings that an order's price hangs on. */
export interface PricingSettings {
  payment: Pick<PaymentInfo, 'isGstApplicable' | 'defaultGst'>;
  store: Pick<StoreSettings, 'extraCharge'>;
  /** Those of the chosen way of delivery. */
  delivery: Partial<DeliverySettings>;
}

/** Prices have tax in them unless the shop says otherwise. */
export const isTaxed = ({ payment }: Pick<PricingSettings, 'payment'>) => payment.isGstApplicable ?? true;

/** What an order costs before coupon, membership and the way of delivery; see amountsToPay. */
export function calculateQuote(
  lines: readonly OrderLine[],
  pincode: string,
  terms: PricingSettings,
  kilometres?: number,
): Omit<OrderQuote, 'quoteId'> {
  const { isDeliverable, charge, freeFrom, minAmount, estimatedTime } = deliveryTerms(
    terms.delivery,
    pincode,
    lines,
    kilometres,
  );
  const isOnlyMembership = lines.length === 1 && lines[0]!.orderType === 'membership';
  const { deliveryCost, ...totals } = orderTotals(lines, {
    isTaxed: isTaxed(terms),
    extraCharge: terms.store.extraCharge,
    deliveryCharge: isOnlyMembership ? 0 : charge,
    freeDeliveryFrom: freeFrom,
    deliveryTaxRate: Number(terms.payment.defaultGst) || 0,
  });
  return {
    products: [...lines],
    delivery: {
      deliveryCost,
      status: isDeliverable || isOnlyMembership ? 'deliverable' : 'not_deliverable',
      freeDeliveryAmount: freeFrom,
      ...(minAmount !== undefined && { minAmount }),
      ...(estimatedTime && { estimatedDeliveryTime: estimatedTime }),
    },
    ...totals,
  };
}
