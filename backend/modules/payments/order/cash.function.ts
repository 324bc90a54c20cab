import { z } from 'zod';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { canPayCash } from '#domain/payment/cash-on-delivery';
import type { OrderPaymentChoices } from '#domain/payment/payment-attempt';
import { readSettings } from '#domain/settings/read-settings';
import { isShopper } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import { boundedArray } from '#backend/lib/bounded-array';
import { textSchema } from '../../arguments.ts';
import { callable } from '../../callable.ts';
import { acceptOrder } from '../../orders/checkout/accept-order.ts';
import { readOwnOrder } from '../../orders/read-own-order.ts';
import { rejectPayment } from '../reject-payment.ts';
import { orderChoicesSchema } from './order-choices.schema.ts';
import { prepareOrderPayment } from './prepare-order-payment.ts';
import { settleOrder } from './settle-order.ts';

/** Sets an existing order to cash on delivery. */
export const paymentWithCash = callable({
  name: 'payments-paymentWithCash',
  allow: isShopper,
  input: orderChoicesSchema,
  run: (choices, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      await settleAsCash(await readOwnOrder(choices.id, caller.uid, tx), choices, tx);
      return { status: 'success' };
    }),
});

/** Creates an order that is paid on delivery. The client chooses its `id`, so a repeated call creates no second one. */
export const ac_paymentWithCash = callable({
  name: 'payments-ac_paymentWithCash',
  allow: isShopper,
  // `acceptOrder` validates the order's other fields.
  input: z.looseObject({
    ...orderChoicesSchema.shape,
    couponId: textSchema.nullish(),
    freeProductsAdded: boundedArray(textSchema, 100).nullish(),
  }),
  run: (submitted, { caller: { uid }, backend: { store } }) =>
    store.transaction(async tx => {
      const { id, totalAmountToPaid, walletAmount, cashbackAmount } = submitted;
      if (!(await tx.read(`orders/${id}`)))
        await tx.set(`orders/${id}`, await acceptOrder(submitted as Partial<Order> as Order, id, uid, tx));
      const order = await readOwnOrder(id, uid, tx);
      if (order.payment.mode !== 'cash')
        await settleAsCash(order, { id, totalAmountToPaid, walletAmount, cashbackAmount }, tx);
      return { status: 'success', orderDocId: id };
    }),
});

async function settleAsCash(
  order: WithId<Order>,
  choices: OrderPaymentChoices,
  tx: Transaction,
): Promise<void> {
  const prepared = await prepareOrderPayment(order, choices, 'cash', tx);
  const coupon = order.couponId ? await tx.read(`features/coupons/codes/${order.couponId}`) : undefined;
  if (!canPayCash(order, await readSettings(tx, 'payment/info'), coupon?.codAvailable !== false))
    rejectPayment('mode-not-offered');
  await settleOrder(order, { ...prepared, mode: 'cash' }, tx);
}
