import type { Order, PartialPayment } from '../order/order.ts';
import { includedTax, lowestTaxRate } from '../pricing/line-amounts.ts';
import { roundMoney } from '../pricing/round-money.ts';
import type { PaymentExtraCharge, PaymentInfo } from '../settings/payment-settings.ts';

/** The fields of an order that determine what is left to pay. */
export type PayableOrder = Pick<
  Order,
  | 'products'
  | 'totalAmountToPaid'
  | 'returnedPrice'
  | 'defaultGst'
  | 'delivery'
  | 'extraChargeOnPayment'
  | 'ledger'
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

/** What the customer has paid outside the app, as recorded by staff, and not got back. The order can cost more than that. */
export const paidByHand = ({ ledger }: Pick<Order, 'ledger'>): number =>
  roundMoney((ledger?.paid?.other ?? 0) - (ledger?.returned?.other ?? 0));

/** What an order costs less because of what has come back, also of the days of its subscriptions. */
export const priceOfReturns = (order: Pick<Order, 'ledger' | 'returnedPrice'>): number =>
  roundMoney((order.returnedPrice ?? 0) + (order.ledger?.notDue ?? 0));

/** The surcharge of an online payment that has been made. Paying the rest in another way does not return it. */
const earnedSurcharge = (order: PayableOrder): number =>
  paidOnline(order) > 0 ? (order.extraChargeOnPayment?.charge ?? 0) : 0;

/** The total without the surcharge of a mode that was chosen before, but has not been used. */
export const totalBeforeSurcharge = (order: PayableOrder): number =>
  roundMoney(order.totalAmountToPaid - (order.extraChargeOnPayment?.charge ?? 0) + earnedSurcharge(order));

/** What is left to pay before the surcharge. */
export const remainingAmount = (order: PayableOrder, shares: WalletShares): number =>
  totalDue(order, { ...shares, totalAmountToPaid: totalBeforeSurcharge(order) });

/** What is left to pay with the surcharge, in whatever way. */
export const totalDue = (
  order: Pick<Order, 'ledger' | 'returnedPrice'>,
  terms: WalletShares & Pick<PaymentTerms, 'totalAmountToPaid'>,
): number =>
  roundMoney(
    terms.totalAmountToPaid -
      priceOfReturns(order) -
      terms.walletAmount -
      terms.cashbackAmount -
      paidOnline(order) -
      paidByHand(order),
  );

/** What the chosen mode collects now: the online part of a partial payment, otherwise all that is left. */
export const amountDue = (order: Pick<Order, 'ledger' | 'returnedPrice'>, terms: PaymentTerms): number =>
  terms.partialPayment.status ? terms.partialPayment.online.amount : totalDue(order, terms);

export const offersPartialPayment = ({ codPercentage }: Pick<Settings, 'codPercentage'>): boolean =>
  codPercentage < 100;

/**
 * Applies a payment choice to an order. The mode's surcharge replaces any earlier one, of which it keeps at least what an
 * online payment has earned. It is added after the split of a partial payment, so it is then collected on delivery. The
 * payment pages show this result and the server stores it.
 */
export function calculateTerms(
  order: PayableOrder,
  choices: PaymentChoices,
  settings: Settings,
): PaymentTerms {
  const { walletAmount, cashbackAmount, isPartial, surcharge } = choices;
  const remaining = remainingAmount(order, choices);
  const cod = isPartial ? roundMoney((remaining * settings.codPercentage) / 100) : 0;
  const { name: earlierName = '', charge: earlierCharge = 0 } = order.extraChargeOnPayment ?? {};
  const earned = earnedSurcharge(order);
  const added = surchargeAmount(surcharge, remaining - earned - (order.delivery ?? 0));
  const charge = Math.max(earned, added);
  const taxChange = surchargeTax(charge, order, settings) - surchargeTax(earlierCharge, order, settings);
  return {
    walletAmount,
    cashbackAmount,
    totalAmountToPaid: roundMoney(totalBeforeSurcharge(order) - earned + charge),
    defaultGst: roundMoney(order.defaultGst + taxChange),
    extraChargeOnPayment: { name: added >= earned ? (surcharge?.chargeName ?? '') : earlierName, charge },
    partialPayment: {
      status: isPartial,
      cod,
      online: { amount: isPartial ? roundMoney(remaining - cod) : 0, completed: false },
    },
  };
}

/** Never negative, even if the wallet has paid for more than the products. */
function surchargeAmount(surcharge: PaymentExtraCharge | undefined, base: number): number {
  if (!surcharge?.charge) return 0;
  const { type, charge, maxCharge } = surcharge;
  const amount = type === 'flat' ? charge : Math.min((charge / 100) * base, maxCharge || Infinity);
  return Math.max(0, roundMoney(amount));
}

/** The tax rate of a surcharge in percent: the lowest one among the order's taxed lines. */
export function surchargeTaxRate(
  { products }: Pick<Order, 'products'>,
  { isGstApplicable }: Pick<Settings, 'isGstApplicable'>,
): number {
  return isGstApplicable ? lowestTaxRate(products) : 0;
}

const surchargeTax = (charge: number, order: Pick<Order, 'products'>, settings: Settings): number =>
  roundMoney(includedTax(charge, surchargeTaxRate(order, settings)));
