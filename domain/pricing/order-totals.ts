import type { CartItem } from '../cart/cart-item.ts';
import type { OrderQuote } from '../order/order-quote.ts';
import type { PaymentExtraCharge } from '../settings/payment-settings.ts';
import { lineTotal, lineListTotal, sum, lineTax, includedTax } from './line-amounts.ts';
import { roundMoney } from './round-money.ts';

interface OrderTotalsOptions {
  isTaxed: boolean;
  /** The shop's extra charge on every order. */
  extraCharge?: PaymentExtraCharge;
  /** The delivery charge before the free-delivery threshold is applied. */
  deliveryCharge: number;
  freeDeliveryFrom: number;
  /** The tax rate on delivery, in percent. */
  deliveryTaxRate: number;
}

type OrderTotals = Pick<
  OrderQuote,
  'totalMrp' | 'discountOnMrp' | 'totalGst' | 'deliveryGstObj' | 'totalPayable' | 'extraCharge'
> & { deliveryCost: number; isDeliveryFree: boolean };

/** Sums up an order. Totals are rounded; line amounts are not. */
export function orderTotals(lines: readonly CartItem[], options: OrderTotalsOptions): OrderTotals {
  const { isTaxed, deliveryTaxRate } = options;
  const productsTotal = roundMoney(sum(lines.map(line => lineTotal(line, isTaxed))));
  const totalMrp = roundMoney(sum(lines.map(line => lineListTotal(line, isTaxed))));
  const extraCharge = calculateExtraCharge(productsTotal, options.extraCharge);
  const isDeliveryFree = roundMoney(productsTotal + extraCharge) >= options.freeDeliveryFrom;
  const deliveryCost = isDeliveryFree ? 0 : roundMoney(options.deliveryCharge);
  const rate = isTaxed ? deliveryTaxRate : 0;
  const deliveryTax = roundMoney(includedTax(deliveryCost, rate));
  const linesTax = roundMoney(sum(lines.map(line => lineTax(line, isTaxed).total)));
  return {
    totalMrp,
    discountOnMrp: roundMoney(totalMrp - productsTotal),
    extraCharge,
    deliveryCost,
    isDeliveryFree,
    deliveryGstObj: { value: rate, total: deliveryTax },
    totalGst: roundMoney(linesTax + deliveryTax),
    totalPayable: roundMoney(productsTotal + extraCharge + deliveryCost),
  };
}

function calculateExtraCharge(
  productsTotal: number,
  { charge, type, maxCharge }: Partial<PaymentExtraCharge> = {},
): number {
  if (!charge) return 0;
  if (type === 'flat') return roundMoney(charge);
  const share = (productsTotal * charge) / 100;
  return roundMoney(maxCharge ? Math.min(share, maxCharge) : share);
}
