import { paidByHand, paidOnline, priceOfReturns } from '../payment/payment-terms.ts';
import { sum } from '../pricing/line-amounts.ts';
import { roundMoney } from '../pricing/round-money.ts';
import { awaitsPurchasePayment, isPrepaidDelivery } from '../subscription/prepaid-delivery.ts';
import { isOpenOrder, undispatchedStatuses, voidedStatuses } from './order-status.ts';
import type { Order, OrderLedger, OrderRefunds, PaidAmounts, PaymentMode } from './order.ts';

/**
 * What the customer and the shop still owe each other for an order. Every screen and server function asks here, and none
 * compares amounts, statuses or payment modes by itself.
 */
interface OrderBalance {
  /** What the customer owes for the items that are supplied and have not come back. 0 once the order is called off. */
  price: number;
  /** What the customer still has to pay of it, in whatever way. */
  due: number;
  /** The part of `due` that is collected in cash on delivery. */
  cashToCollect: number;
  /** Whether the shop has received the money for the order, whatever has become of it since. */
  isPaid: boolean;
  /** What the shop owes the customer. While the order is open, this is paid back on delivery. */
  refund: Refund;
}

/** Where a refund goes. Only what the shop has verifiably received becomes wallet money again. */
export interface Refund {
  /** To the wallet balance: what was paid from the wallet or through a gateway. */
  balance: number;
  cashback: number;
  /** Returned by staff: cash, and payments outside the app, which only the customer or an agent has reported. */
  byHand: number;
}

export function orderBalance(order: Order): OrderBalance {
  const { status, payment } = order;
  const price = voidedStatuses.includes(status)
    ? 0
    : Math.max(0, roundMoney(suppliedPrice(order) - priceOfReturns(order)));
  const received = receivedAmount(order);
  const due = payment.completed ? 0 : Math.max(0, roundMoney(price - received));
  return {
    price,
    due,
    cashToCollect:
      payment.mode === 'cash' && !isPrepaidDelivery(order) && !awaitsConfirmation(order) ? due : 0,
    // One that is set to cash can be covered by what was paid before, once items are unavailable.
    isPaid: (payment.completed || (price > 0 && received >= price)) && !awaitsPurchasePayment(order),
    refund: splitRefund(order, roundMoney(received - price)),
  };
}

/**
 * Whether a customer's claim confirms a new order. Once the goods have left, or the customer has agreed to pay cash, staff only
 * answer it.
 */
export const isConfirmedByClaim = (order: Order): boolean =>
  isPayable(order) && undispatchedStatuses.includes(order.status) && order.payment.mode !== 'cash';

/**
 * What staff answer about payments outside the app. "accepted": what the customer has reported has arrived. If the order has been
 * paid by then, they say whether that was the same payment ("paidOnce") or another one ("paidTwice"). "refused": it has not arrived.
 * "takenBack", "notPaidTwice": a payment that was recorded for the order, or as a second one, has not arrived after all.
 */
export const paymentAnswers = [
  'accepted',
  'paidOnce',
  'paidTwice',
  'refused',
  'takenBack',
  'notPaidTwice',
] as const;
export type PaymentAnswer = (typeof paymentAnswers)[number];

/**
 * The amount that each answer is about. 0 if staff cannot give it now. What has gone back to the customer cannot be taken back, and
 * a subscription's delivery has its money from the order that bought it.
 */
export function answerableAmounts(order: Order): Record<PaymentAnswer, number> {
  const { claim, ledger, subscription } = order;
  const reported = claim?.amount ?? 0;
  const recorded = paidByHand(order);
  const isPaid = countedPayment(order) > 0 && !orderBalance(order).due;
  return {
    accepted: isPaid ? 0 : reported,
    paidOnce: isPaid ? reported : 0,
    paidTwice: isPaid ? reported : 0,
    refused: reported,
    takenBack: subscription?.purchaseOrderId ? 0 : recorded,
    notPaidTwice: ledger?.paidTwice ?? 0,
  };
}

/** What people have recorded as received, for the order or as a second payment. */
export const recordedByHand = (order: Pick<Order, 'ledger'>): number =>
  roundMoney((order.ledger?.paid?.other ?? 0) + (order.ledger?.paidTwice ?? 0));

/**
 * The amount that the order has counted and that may be the payment which the customer reports: what people have recorded, or else
 * an online payment that a gateway has confirmed late.
 */
export const countedPayment = (order: Pick<Order, 'ledger' | 'payment'>): number =>
  recordedByHand(order) || (order.payment.completed ? paidOnline(order) : 0);

/**
 * What staff have to return to the customer by hand now. The price of an open order is settled when it is delivered, but what the
 * customer has paid twice does not wait for the last day of a subscription. What staff have not credited to the wallet for returned
 * items is theirs to pay back, wherever the money came from.
 */
export function manualRefund(order: Order): Refund {
  const { balance, byHand } = orderBalance(order).refund;
  if (isOpenOrder(order)) return { balance: 0, cashback: 0, byHand: order.ledger?.paidTwice ?? 0 };
  return {
    balance: order.returned ? balance : 0,
    cashback: 0,
    byHand: roundMoney(byHand + (order.ledger?.paidTwice ?? 0)),
  };
}

export const owedByHand = (order: Order): number => {
  const { balance, byHand } = manualRefund(order);
  return roundMoney(balance + byHand);
};

/** How staff settle what they owe by hand. */
export const refundOutcomes = ['toWallet', 'paidBack'] as const;
export type RefundOutcome = (typeof refundOutcomes)[number];

/** Splits a refund by where its money came from: verified payments first, cashback last. At most what is still held. */
export function splitRefund(order: Pick<Order, 'ledger'>, amount: number): Refund {
  const { wallet, online, other, cashback } = takeFrom(heldAmounts(order), amount);
  return { balance: roundMoney(wallet + online), cashback, byHand: other };
}

/** Returns the ledger fields that record a refund. Its parts name the sources, wherever the money goes. */
export function recordRefund(
  { ledger }: Pick<Order, 'ledger'>,
  { balance, cashback, byHand }: Refund,
  occasion: keyof OrderRefunds,
): Required<Pick<OrderLedger, 'returned' | 'refunded'>> {
  const { returned, refunded } = ledger ?? {};
  const online = Math.min(heldAmounts({ ledger }).online, balance);
  const refund = { online, wallet: roundMoney(balance - online), other: byHand, cashback };
  return {
    returned: mapSources(source => roundMoney((returned?.[source] ?? 0) + refund[source])),
    refunded: { ...refunded, [occasion]: roundMoney((refunded?.[occasion] ?? 0) + totalOf(refund)) },
  };
}

/** What the order has received from each source, without what went back to the customer or to a subscription's deliveries. */
export function heldAmounts({
  ledger,
}: {
  ledger?: Pick<OrderLedger, 'paid' | 'transferred' | 'returned'>;
}): Required<PaidAmounts> {
  const { paid, transferred = {}, returned = {} } = ledger ?? {};
  return subtractAmounts(subtractAmounts(paid, transferred), returned);
}

/** What the order has received and not refunded, with what its subscriptions' deliveries hold. */
export const receivedAmount = (order: Pick<Order, 'ledger'>): number =>
  roundMoney(totalOf(heldAmounts(order)) + totalOf(order.ledger?.transferred));

/** What the customer has paid in any way and not got back. */
export const refundableAmount = (order: Pick<Order, 'ledger'>): number => totalOf(heldAmounts(order));

/**
 * Whether the customer can pay the order now. One that awaits the shop's confirmation can still change its price, and a
 * quotation has none until staff have entered it.
 */
export function isPayable(order: Order): boolean {
  const { status, payment, orderType } = order;
  if (payment.completed || voidedStatuses.includes(status) || awaitsPrice(order)) return false;
  if (orderType === 'quotation' && status === 'Pending') return false;
  // An order that costs nothing is confirmed by a payment of nothing.
  return status === 'Pending' ? !awaitsConfirmation(order) : orderBalance(order).due > 0;
}

/**
 * Whether the customer can send the proof of a payment outside the app. The money has left the customer by then, so an order
 * that was closed or paid in another way meanwhile accepts it, too.
 */
export const acceptsPaymentProof = (order: Order): boolean =>
  !awaitsConfirmation(order) && !awaitsPrice(order);

/**
 * Whether staff are offered to ask the customer for the payment. They check a reported one first, and one who pays cash needs no
 * request, unless the goods were handed over without it.
 */
export const canRequestPayment = (order: Order): boolean => {
  const isExpected = order.payment.mode === 'cash' && isOpenOrder(order);
  return order.status !== 'Pending' && !isExpected && !order.claim && isPayable(order);
};

/**
 * Whether the customer is offered to pay. The agent has collected the cash of a delivered order, or will record it, and a
 * customer who has reported a payment must not pay twice.
 */
export const isPayableByCustomer = (order: Order): boolean => {
  const { orderType, payment, claim } = order;
  const isCollected = !isOpenOrder(order) && payment.mode === 'cash' && !payment.status;
  return !orderType && !isCollected && !claim && isPayable(order);
};

/** Whether the shop still has to confirm the order before it can be paid. Until then, its price can change. */
const awaitsConfirmation = ({ status, autoConfirmOrder }: Order): boolean =>
  status === 'Pending' && !autoConfirmOrder;

/** Whether the order is a quotation without prices. It must not count as paid for nothing. */
export const awaitsPrice = ({ orderType, totalAmountToPaid }: Order): boolean =>
  orderType === 'quotation' && !totalAmountToPaid;

/** Whether the order is paid or due in cash. */
export const isBillable = ({ payment }: Partial<Order>): boolean =>
  payment?.completed || payment?.mode === 'cash';

/** How the total of an order is paid, for price cards and invoices. The rows add up to the total. */
interface PaymentSplit {
  wallet: number;
  cashback: number;
  /** The online part of a partial payment. */
  online: number;
  /** The price of returned items that had not been paid. */
  returned: number;
  /** What the payment mode has collected or still collects. */
  rest: number;
}

/** Reads what was received: a wallet share that was only chosen is no payment. */
export function paymentSplit(order: Order): PaymentSplit {
  const { totalAmountToPaid, partialPayment, ledger } = order;
  const { wallet = 0, cashback = 0 } = ledger?.paid ?? {};
  const online = partialPayment?.status && partialPayment.online.completed ? partialPayment.online.amount : 0;
  const unpaid = Math.max(0, roundMoney(suppliedPrice(order) - totalOf(ledger?.paid)));
  const returned = Math.min(priceOfReturns(order), unpaid);
  const rest = Math.max(0, roundMoney(totalAmountToPaid - wallet - cashback - online - returned));
  return { wallet, cashback, online, returned, rest };
}

/** The part of `unavailablePrice` that has been taken off the total. */
export const deductedUnavailablePrice = ({
  unavailablePrice = 0,
  unavailableRefund = 0,
}: Pick<Order, 'unavailablePrice' | 'unavailableRefund'>): number =>
  roundMoney(unavailablePrice - unavailableRefund);

/**
 * What a paid order was paid with. One that is set to cash keeps this mode if items become unavailable and nothing is left to
 * collect.
 */
export function usedPaymentMode({ payment, partialPayment, ledger }: Order): PaymentMode | null {
  const { wallet = 0, cashback = 0, online = 0, other = 0 } = ledger?.paid ?? {};
  if (payment.mode !== 'cash' || other) return payment.mode;
  if (online) return partialPayment?.online.mode ?? null;
  return wallet || cashback ? 'wallet' : payment.mode;
}

/** What the supplied items cost. The unavailable items of a prepaid order stay in its total and are refunded. */
export const suppliedPrice = ({ totalAmountToPaid, unavailableRefund = 0 }: Order): number =>
  Math.max(0, roundMoney(totalAmountToPaid - unavailableRefund));

/** What the customer had paid for items when they became unavailable. It is paid back on delivery or when the order ends. */
export const paidForUnavailable = (order: Order): number =>
  Math.min(order.unavailablePrice ?? 0, overpaid(order));

/** What the shop pays back of the order's price, now or before. A payment that was sent twice is no part of it. */
export function priceRefunds(order: Order): { toWallet: number; byHand: number } {
  const { onReturn = 0, onCancellation = 0, secondPayment = 0, byHand = 0 } = order.ledger?.refunded ?? {};
  const sentTwice = roundMoney(overpaid(order) - paidForUnavailable(order));
  const creditedTwice = Math.min(secondPayment, sentTwice);
  const owed = roundMoney(owedByHand(order) - (order.ledger?.paidTwice ?? 0));
  return {
    toWallet: roundMoney(onReturn + onCancellation + secondPayment - creditedTwice),
    byHand: Math.max(0, roundMoney(byHand + owed - (sentTwice - creditedTwice))),
  };
}

/** The part of a subscription delivery's price that is not due, because items were returned or unavailable before it was paid. */
export const priceNotDue = (day: Order): number => {
  const { totalAmountToPaid, ledger, subscription } = day;
  if (!subscription?.purchaseOrderId) return 0;
  const needed = Math.max(totalOf(ledger?.paid), orderBalance(day).price + totalOf(ledger?.returned));
  return Math.max(0, roundMoney(totalAmountToPaid - needed));
};

const overpaid = (order: Order): number =>
  Math.max(0, roundMoney(totalOf(order.ledger?.paid) - suppliedPrice(order)));

export const totalOf = (amounts: PaidAmounts | undefined | OrderRefunds): number =>
  roundMoney(sum(Object.values(amounts ?? {})));

/** In the order in which a refund uses them up. Cashback is never turned into money. */
const sources = ['online', 'wallet', 'other', 'cashback'] as const;

const mapSources = (amountOf: (source: keyof PaidAmounts) => number) =>
  Object.fromEntries(sources.map(source => [source, amountOf(source)])) as Required<PaidAmounts>;

export const subtractAmounts = (amounts: PaidAmounts = {}, taken: PaidAmounts) =>
  mapSources(source => roundMoney((amounts[source] ?? 0) - (taken[source] ?? 0)));

function takeFrom(held: Required<PaidAmounts>, amount: number): Required<PaidAmounts> {
  let rest = Math.max(0, amount);
  return mapSources(source => {
    const taken = Math.min(rest, Math.max(0, held[source]));
    rest = roundMoney(rest - taken);
    return taken;
  });
}
