import { randomUUID } from 'node:crypto';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { GatewayName } from '#domain/payment/gateways';
import type { PaymentRequest, PaymentResult, StartedPayment } from '#domain/payment/payment-attempt';
import { amountDue, calculateTerms, type PaymentChoices } from '#domain/payment/payment-terms';
import { noShares } from '#domain/payment/wallet-shares';
import type { Product } from '#domain/product/product';
import type { AnyPath } from '#domain/cloud/document-types';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import { readSettings } from '#domain/settings/read-settings';
import type { Caller } from '#backend/engine/access/caller';
import { gatewayRecords } from '#backend/demo/gateways';
import { minutes } from '#backend/lib/rate-limiter';
import { callFunction } from '#backend/registry/functions';
import { startTestServer } from '#backend/testing/start-test-server';
import { TestShopper } from '../../orders/testing/test-shopper.ts';
import { creditWallet } from '../../wallet/credit.ts';
import { attemptPath } from '../attempts/stored-attempt.ts';

const startFunctions: Record<GatewayName, string> = {
  razorpay: 'payments-startPayment',
  paypal: 'payments-startPayment',
  paytm: 'payments-getCheckSumApi',
  stripe: 'payments-payWithStripe',
  cashfree: 'payments-createOrderCashfree',
};

export const defaultPaymentInfo: PaymentInfo = {
  autoConfirmOrder: true,
  isGstApplicable: true,
  generateInvoice: false,
};

/** Starts a shop that confirms orders automatically, with all gateways in the sandbox. */
export async function startPaymentShop() {
  const server = await startTestServer();
  const { store } = server.backend;
  const set = (path: string, data: object) => store.transaction(tx => tx.set(path as AnyPath, data));
  const merge = (path: string, data: object) => store.transaction(tx => tx.merge(path as AnyPath, data));
  const readOrder = async (id: string) => (await store.read(`orders/${id}`))!;
  const readAttempt = async (id: string) => (await store.read(attemptPath(id)))!;

  async function resetSettings(): Promise<void> {
    await store.transaction(async tx => {
      for (const [path, data] of Object.entries(gatewayRecords)) await tx.set(path as AnyPath, data);
      await tx.set('payment/info', defaultPaymentInfo);
      await tx.set('features/delivery', { isAllowAllPincodes: true, defaultDeliveryAmt: '0' });
      await tx.set('settings/wallet', { active: true });
      await tx.merge('settings/environment', {
        membership: true,
        subscriptionFeature: true,
        RFQFeature: true,
      });
    });
  }

  async function addProduct(fields: Partial<Product> = {}): Promise<string> {
    const id = randomUUID();
    const product = { prodName: 'Tea', prodDesc: '', discount: 0, categories: [], brands: [], gst: 5 };
    await set(`products/${id}`, {
      ...product,
      prodPrice: 119.99,
      productQty: '1',
      stopWhenNoQty: true,
      ...fields,
    });
    return id;
  }

  /** Builds the order record that a payment page sends, and the amount that it shows. */
  async function choose(order: Order, choices: Partial<PaymentChoices> = {}) {
    const info = await readSettings(store, 'payment/info');
    const terms = calculateTerms(order, { ...noShares, isPartial: false, ...choices }, info);
    return { order: { ...order, ...terms }, amount: amountDue(order, terms) };
  }

  let lastPhoneNo = 9_000_000_000;
  async function addCustomer(balances = { balance: 0, cashback: 0 }) {
    const { client, user } = await server.signIn(`+91${++lastPhoneNo}`);
    const { uid } = user;
    await store.transaction(async tx => {
      await tx.merge(`users/${uid}`, { name: 'Asha', phoneNo: `+91${lastPhoneNo}`, role: 'user' });
      for (const to of ['balance', 'cashback'] as const)
        if (balances[to]) await creditWallet(uid, { to, amount: balances[to], message: 'Gift' }, tx);
    });
    const shopper = new TestShopper(client, uid);
    const start = async (request: PaymentRequest) =>
      shopper.call<StartedPayment>(startFunctions[request.gateway], request);
    const buildOrder = (productId: string) =>
      shopper.order({ items: [[productId, 1]], fields: { autoConfirmOrder: true } });
    const chooseFor = async (id: string, choices?: Partial<PaymentChoices>) => {
      const { order, amount } = await choose(await readOrder(id), choices);
      return { order: order as WithId<Order>, amount };
    };

    return Object.assign(shopper, {
      start,
      buildOrder,
      placeOrder: async (productId: string) => (await shopper.place(await buildOrder(productId))).id,
      async startOrderPayment(gateway: GatewayName, id: string, choices?: Partial<PaymentChoices>) {
        const { order, amount } = await chooseFor(id, choices);
        return (await start({ gateway, amount, purpose: { type: 'order', order } })).attemptId;
      },
      startTopUp: async (gateway: GatewayName, amount: number) =>
        (await start({ gateway, amount, purpose: { type: 'topUp' } })).attemptId,
      /** Calls the cash or wallet function for an existing order. */
      settle: async (name: string, id: string, choices?: Partial<PaymentChoices>) =>
        shopper.call<PaymentResult>(name, (await chooseFor(id, choices)).order),
      check: async (attemptId: string, ended = false) =>
        (await shopper.call<PaymentResult>('payments-saveOrderPaymentDetails', { attemptId, ended })).status,
      cancel: async (id: string) => shopper.cancelOrder(await readOrder(id)),
      async balances(): Promise<[balance: number, cashback: number]> {
        const { wallet } = (await store.read(`users/${uid}`))!;
        return [wallet?.balance ?? 0, wallet?.cashback ?? 0];
      },
      notes: (status: string) => store.list(`chats/${uid}/messages`, { where: [['status', '==', status]] }),
    });
  }

  /** Calls a function directly, as a role without an account. */
  const callAs = (caller: Caller, name: string, argument: unknown) =>
    callFunction(name, argument, { caller, clientIp: '', backend: server.backend } as Parameters<
      typeof callFunction
    >[2]);

  await resetSettings();
  return {
    callAs,
    ...{ server, store, set, merge, resetSettings, addProduct, addCustomer, choose, readOrder, readAttempt },
    sandbox: server.backend.paymentSandbox!,
    stockOf: async (id: string) => (await store.read(`products/${id}`))?.productQty,
    /** Moves an attempt's start into the past. */
    age: (id: string, ageMinutes: number) =>
      merge(attemptPath(id), { createdAt: new Date(Date.now() - minutes(ageMinutes)) }),
    /** Makes the queued jobs of this attempt or order due now. */
    runJobs: (name: string, id: string) =>
      store.database.query(
        `update job set due = now() where name = $1 and attempts = 0 and argument::text like '%' || $2 || '%'`,
        [name, id],
      ),
  };
}
