import { amountDue } from '#domain/payment/payment-terms';
import { isShopper } from '#backend/engine/access/caller';
import { callable } from '../../callable.ts';
import { rejectOrder } from '../../orders/checkout/reject-order.ts';
import { readOwnOrder } from '../../orders/read-own-order.ts';
import { orderChoicesSchema } from './order-choices.schema.ts';
import { prepareOrderPayment } from './prepare-order-payment.ts';
import { settleOrder } from './settle-order.ts';

/** Pays all that is left of an order from the wallet balance and cashback. */
const walletPayment = (name: 'payments-completePaymentWithWallet' | 'wallet-orderPaymentWithWallet') =>
  callable({
    name,
    allow: isShopper,
    input: orderChoicesSchema,
    run: (choices, { caller, backend: { store } }) =>
      store.transaction(async tx => {
        const order = await readOwnOrder(choices.id, caller.uid, tx);
        if (order.payment.mode === 'wallet') return { status: 'success' };
        const prepared = await prepareOrderPayment(order, choices, 'wallet', tx);
        if (amountDue(order, prepared.terms) > 0) rejectOrder('order-changed');
        await settleOrder(order, { ...prepared, mode: 'wallet' }, tx);
        return { status: 'success' };
      }),
  });

export const completePaymentWithWallet = walletPayment('payments-completePaymentWithWallet');
export const orderPaymentWithWallet = walletPayment('wallet-orderPaymentWithWallet');
