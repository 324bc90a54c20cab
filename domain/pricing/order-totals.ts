import type { CartItem } from '../cart/cart-item.ts';
import type { OrderQuote } from '../order/order-quote.ts';
import type { PaymentExtraCharge } from '../settings/payment-settings.ts';
import { costOf, listCostOf, sum, taxOf, taxWithin } from './line-amounts.ts';
import { twoDecimals } from './two-decimals.ts';

export interface Terms {
  isTaxed: boolean;
  /** The shop's own charge on every order. */
  extraCharge?: PaymentExtraCharge;
  /** Of the delivery, before the order's value makes it free. */
  deliveryCharge: number;
  freeDeliveryFrom: number;
  /** Percent of tax on the delivery. */
  deliveryTaxRate: number;
}

export type OrderTotals = Pick<
  OrderQuote,
  'totalMrp' | 'discountOnMrp' | 'totalGst' | 'deliveryGstObj' | 'totalPayable' | 'extraCharge'
> & { deliveryCost: number };

/** Lines are never rounded, totals always. */
export function orderTotals(lines: readonly CartItem[], terms: Terms): OrderTotals {
  const { isTaxed, deliveryTaxRate } = terms;
  const goods = twoDecimals(sum(lines.map(line => costOf(line, isTaxed))));
  const totalMrp = twoDecimals(sum(lines.map(line => listCostOf(line, isTaxed))));
  const extraCharge = extraChargeOf(goods, terms.extraCharge);
  const isFree = goods + extraCharge >= terms.freeDeliveryFrom;
  const deliveryCost = isFree ? 0 : twoDecimals(terms.deliveryCharge);
  const rate = isTaxed ? deliveryTaxRate : 0;
  const deliveryTax = twoDecimals(taxWithin(deliveryCost, rate));
  const linesTax = twoDecimals(sum(lines.map(line => taxOf(line, isTaxed).total)));
  return {
    totalMrp,
    discountOnMrp: twoDecimals(totalMrp - goods),
    extraCharge,
    deliveryCost,
    deliveryGstObj: { value: rate, total: deliveryTax },
    totalGst: twoDecimals(linesTax + deliveryTax),
    totalPayable: twoDecimals(goods + extraCharge + deliveryCost),
  };
}

function extraChargeOf(goods: number, { charge, type, maxCharge }: Partial<PaymentExtraCharge> = {}): number {
  if (!charge) return 0;
  if (type === 'flat') return twoDecimals(charge);
  const share = (goods * charge) / 100;
  return twoDecimals(maxCharge ? Math.min(share, maxCharge) : share);
}
