import type { CartItem } from '../cart/cart-item.ts';
import type { OrderQuote } from '../order/order-quote.ts';
import type { PaymentExtraCharge } from '../settings/payment-settings.ts';
import { lineTotal, lineListTotal, sum, lineTax, includedTax } from './line-amounts.ts';
import { roundMoney } from './round-money.ts';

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
  const goods = roundMoney(sum(lines.map(line => lineTotal(line, isTaxed))));
  const totalMrp = roundMoney(sum(lines.map(line => lineListTotal(line, isTaxed))));
  const extraCharge = extraChargeOf(goods, terms.extraCharge);
  const isFree = goods + extraCharge >= terms.freeDeliveryFrom;
  const deliveryCost = isFree ? 0 : roundMoney(terms.deliveryCharge);
  const rate = isTaxed ? deliveryTaxRate : 0;
  const deliveryTax = roundMoney(includedTax(deliveryCost, rate));
  const linesTax = roundMoney(sum(lines.map(line => lineTax(line, isTaxed).total)));
  return {
    totalMrp,
    discountOnMrp: roundMoney(totalMrp - goods),
    extraCharge,
    deliveryCost,
    deliveryGstObj: { value: rate, total: deliveryTax },
    totalGst: roundMoney(linesTax + deliveryTax),
    totalPayable: roundMoney(goods + extraCharge + deliveryCost),
  };
}

function extraChargeOf(goods: number, { charge, type, maxCharge }: Partial<PaymentExtraCharge> = {}): number {
  if (!charge) return 0;
  if (type === 'flat') return roundMoney(charge);
  const share = (goods * charge) / 100;
  return roundMoney(maxCharge ? Math.min(share, maxCharge) : share);
}
