import type { Order, PaymentClaim, ReplacedPayment } from '#domain/order/order';
import { openStatuses } from '#domain/order/order-status';
import { paidOnline } from '#domain/payment/payment-terms';
import { isPaidByProof } from '#domain/payment/surcharge';
import { roundMoney } from '#domain/pricing/round-money';
import type { DocumentStore } from '#backend/engine/store/store';
import { proofOf } from './payment-claim.ts';

/**
 * Earlier versions counted the proof of a payment as money, even if the order was on its way and due in cash. The orders that have
 * not been delivered get the claim that staff have to check. Delivered ones count as checked, and so do subscriptions, whose
 * deliveries go on.
 */
export async function restoreEarlierClaims(store: DocumentStore): Promise<void> {
  const orders = await store.list('orders', {
    where: [
      ['status', 'in', openStatuses],
      ['payment.mode', 'in', ['upiManual', 'custom']],
    ],
  });
  for (const { id } of orders.filter(toEarlierClaim))
    await store.transaction(async tx => {
      const order = await tx.read(`orders/${id}`);
      const claim = order && toEarlierClaim(order);
      if (claim) await tx.update(`orders/${id}`, { claim, 'ledger.paid.other': 0, 'ledger.paidTwice': 0 });
    });
}

function toEarlierClaim(order: Order): PaymentClaim | undefined {
  const { payment, ledger, products, subscription, walletAmount = 0, cashbackAmount = 0 } = order;
  const { completed, mode } = payment;
  const amount = roundMoney((ledger?.paid?.other ?? 0) + (ledger?.paidTwice ?? 0));
  const isSubscription = subscription || products.some(({ orderType }) => orderType === 'subscription');
  if (!isPaidByProof(mode) || !completed || !amount || order.claim || ledger?.recorded || isSubscription)
    return undefined;
  return {
    mode,
    amount,
    walletAmount,
    cashbackAmount,
    ...proofOf(payment),
    replaced: findReplacedPayment(order),
  };
}

/** Earlier versions kept nothing of the payment before the proof but what had been received through a gateway. */
function findReplacedPayment(order: Order): ReplacedPayment {
  const online = paidOnline(order);
  if (!online)
    return {
      status: order.autoConfirmOrder ? 'Pending' : 'Confirmed',
      payment: { completed: false, mode: null, details: null, status: 'failed' },
      paid: {},
    };
  // It had confirmed the order, and the rest was due in cash.
  return {
    status: 'Confirmed',
    payment: { completed: false, mode: 'cash', details: null },
    partialPayment: {
      status: true,
      cod: roundMoney(order.totalAmountToPaid - online),
      online: { amount: online, completed: true },
    },
    paid: {},
  };
}
