import type { Order, PartialPayment } from '../order/order.ts';
import { roundMoney } from '../pricing/round-money.ts';
import type { PaymentExtraCharge, PaymentInfo } from '../settings/payment-settings.ts';

/** The fields of an order that determine what is left to pay. */
export type PayableOrder = Pick<
  Order,
  'products' | 'totalAmountToPaid' | 'defaultGst' | 'delivery' | 'extraChargeOnPayment' | 'ledger'
>;

/** The parts of an order's total that are paid from the wallet balance and from cashback. */
export interface WalletShares {
  walletAmount: number;
  cashbackAmount: number;
}

export interface PaymentChoices extends WalletShares {
  /** One part is paid online, the rest in cash on delivery. */
  isPartial: boolean;
  /** The surcharge of the chosen payment mode. */
  surcharge?: PaymentExtraCharge;
}

/** The order fields that result from a payment choice. */
export interface PaymentTerms extends WalletShares {
  totalAmountToPaid: number;
  defaultGst: number;
  extraChargeOnPayment: { name: string; charge: number };
  partialPayment: PartialPayment;
}

type Settings = Required<Pick<PaymentInfo, 'codPercentage' | 'isGstApplicable'>>;

export const paidOnline = ({ ledger }: Pick<Order, 'ledger'>): number => ledger?.paid?.online ?? 0;

/** The total without the surcharge of a previously chosen payment mode. */
export const totalBeforeSurcharge = ({ totalAmountToPaid, extraChargeOnPayment }: PayableOrder): number =>
  roundMoney(totalAmountToPaid - (extraChargeOnPayment?.charge ?? 0));

/** What is left to pay before the surcharge. */
export const remainingAmount = (
  order: PayableOrder,
  { walletAmount, cashbackAmount }: WalletShares,
): number => roundMoney(totalBeforeSurcharge(order) - paidOnline(order) - walletAmount - cashbackAmount);

/** What the chosen mode collects now: the online part of a partial payment, otherwise all that is left. */
export const amountDue = (order: Pick<Order, 'ledger'>, terms: PaymentTerms): number =>
  terms.partialPayment.status
    ? terms.partialPayment.online.amount
    : roundMoney(terms.totalAmountToPaid - terms.walletAmount - terms.cashbackAmount - paidOnline(order));

export const offersPartialPayment = ({ codPercentage }: Pick<Settings, 'codPercentage'>): boolean =>
  codPercentage < 100;

/**
 * Applies a payment choice to an order. The mode's surcharge replaces any earlier one. It is added after the split of
 * a partial payment, so it is then collected on delivery. The payment pages show this result and the server stores it.
 */
export function calculateTerms(
  order: PayableOrder,
  choices: PaymentChoices,
  settings: Settings,
): PaymentTerms {
  const { walletAmount, cashbackAmount, isPartial, surcharge } = choices;
  const remaining = remainingAmount(order, choices);
  const cod = isPartial ? roundMoney((remaining * settings.codPercentage) / 100) : 0;
  const charge = surchargeAmount(surcharge, remaining - (order.delivery ?? 0));
  const previousTax = surchargeTax(order.extraChargeOnPayment?.charge ?? 0, order, settings);
  return {
    walletAmount,
    cashbackAmount,
    totalAmountToPaid: totalBeforeSurcharge(order) + charge,
    defaultGst: roundMoney(order.defaultGst - previousTax) + surchargeTax(charge, order, settings),
    extraChargeOnPayment: { name: surcharge?.chargeName ?? '', charge },
    partialPayment: {
      status: isPartial,
      cod,
      online: { amount: isPartial ? roundMoney(remaining - cod) : 0, completed: false },
    },
  };
}

/** Not rounded. Never negative, even if the wallet has paid for more than the products. */
function surchargeAmount(surcharge: PaymentExtraCharge | undefined, base: number): number {
  if (!surcharge?.charge) return 0;
  const { type, charge, maxCharge } = surcharge;
  return Math.max(0, type === 'flat' ? charge : Math.min((charge / 100) * base, maxCharge || Infinity));
}

/** The tax contained in a surcharge, at the lowest non-zero rate among the order's lines. */
export function surchargeTax(
  charge: number,
  { products }: Pick<Order, 'products'>,
  { isGstApplicable }: Pick<Settings, 'isGstApplicable'>,
): number {
  const rates = isGstApplicable ? products.map(({ gst }) => Number(gst)).filter(rate => rate > 0) : [];
  return rates.length ? charge - charge / (1 + Math.min(...rates) / 100) : 0;
}
