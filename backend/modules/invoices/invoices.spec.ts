import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { WithId } from '#domain/cloud/values';
import { builtInEnvironment } from '#domain/config/environment';
import type { LineCounts } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import type { PaymentAnswer } from '#domain/order/order-balance';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import { createPlan } from '#domain/subscription/subscription-plan';
import { fromShopTime } from '#domain/time/shop-clock';
import { readPdfPages } from '#testing/read-pdf';
import { asCaller, callers } from '#backend/testing/as-caller';
import { moveOrder } from '#backend/modules/orders/testing/move-order';
import { homeAddress, TestShopper, type OrderInput } from '../orders/testing/test-shopper.ts';
import { paymentProofPath } from '../payments/payments.uploads.ts';
import { defaultPaymentInfo, startPaymentShop } from '../payments/testing/payment-shop.ts';
import { buildCreditNote, buildInvoice, buildResaleInvoice } from './build-invoice.ts';
import { loadInvoiceLanguage } from './invoice-labels.ts';
import type { Invoice } from './invoice.ts';

const shop = await startPaymentShop();
const [admin, customer, stranger] = [
  await shop.addCustomer(),
  await shop.addCustomer(),
  await shop.addCustomer(),
];
await shop.merge(`users/${admin.uid}`, { role: 'admin' });
await shop.set('settings/store', {
  storeName: 'Velmora',
  storeAddress: { stateCode: homeAddress.stateCode },
});
// The logo is corrupt, which must not stop any invoice.
await shop.set('settings/invoice', { shopLogo: 'data:image/png;base64,AAAA', signature: '' });
const tea = await shop.addProduct({ prodPrice: 118, gst: 18, productQty: '1000' });
const untaxed = await shop.addProduct({ prodPrice: 100, gst: 0, productQty: '1000' });

beforeEach(() => shop.set('payment/info', { ...defaultPaymentInfo, isCod: true, generateInvoice: true }));

const place = async (input: OrderInput = {}, buyer = customer) =>
  buyer.place(await buyer.order({ items: [[tea, 3]], fields: { autoConfirmOrder: true }, ...input }));
const read = (url: string) => readPdfPages(shop.server.baseUrl + url);
const generate = (orderDocId: string, caller: TestShopper = admin) =>
  caller.call<{ status: string; url: string }>('orders-generateInvoiceByAdmin', { orderId: orderDocId });

const describeShop = async ({
  storeAddress,
  gstNo,
}: Pick<StoreSettings, 'storeAddress'> & { gstNo: string }) => ({
  ...(await loadInvoiceLanguage(shop.store)),
  environment: { ...builtInEnvironment, taxType: 'GST' },
  ...{ store: { storeAddress }, payment: { gstNo } as PaymentInfo },
});

const listJobs = (id: string) =>
  shop.store.database.query(
    `select id from job where name = 'generateOrderDocument' and argument::text like $1`,
    [`%${id}%`],
  );

/** Waits until the order links to a document other than `previousUrl`, and returns its text. */
async function waitForDocument(id: string, linkOf: (order: Order) => Order['invoice'], previousUrl = '') {
  const findUrl = async () => {
    const url = linkOf(await shop.readOrder(id))?.url;
    return url !== previousUrl && url;
  };
  const url = await vi.waitUntil(findUrl, { timeout: 40_000 });
  return { url, text: (await read(url)).join('') };
}

it('invoices a cash order, follows an unavailable item and the payment, and credits the return', async () => {
  const { id, orderId } = await place();
  await customer.settle('payments-ac_paymentWithCash', id);
  const first = await waitForDocument(id, ({ invoice }) => invoice);
  expect(first.text).toContain('Taxablevalue₹300.00CGST₹27.00SGST₹27.00Total₹354.00Amountpayable₹354.00');

  await admin.call('orders-saveUnavailableProducts', { orderId, unavailable: { 0: 1 } });
  const second = await waitForDocument(id, ({ invoice }) => invoice, first.url);
  expect(second.text).toContain('Taxablevalue₹200.00CGST₹18.00SGST₹18.00Total₹236.00Amountpayable₹236.00');

  await shop.merge(`orders/${id}`, {
    status: 'Delivered',
    payment: { completed: true },
    ledger: { paid: { other: 236 } },
  });
  expect((await waitForDocument(id, ({ invoice }) => invoice, second.url)).text).toContain(
    'Amountpaid₹236.00',
  );

  await admin.call('orders-returnOrderByAdmin', { order: { id }, refundAmount: 200 });
  const { text } = await waitForDocument(id, ({ creditNote }) => creditNote);
  // 200 × 18 / 118 is 30.51.
  expect(text).toMatch(/CreditNote.*CGST₹15.25SGST₹15.25Total₹200.00Refundedtowallet₹200.00/);
});

const both: OrderInput['items'] = [
  [tea, 1],
  [untaxed, 1],
];

it.each<[what: string, items: OrderInput['items'], returned: LineCounts, refundAmount: number, text: string]>(
  [
    ['one of three units', [[tea, 3]], { 0: 1 }, 118, 'Taxablevalue₹100.00CGST₹9.00SGST₹9.00Total₹118.00'],
    ['the untaxed product', both, { 1: 1 }, 100, 'Subtotal₹100.00Total₹100.00'],
    [
      'the same share of each product',
      both,
      { 0: 1, 1: 1 },
      109,
      'Taxablevalue₹100.00CGST₹4.50SGST₹4.50Total₹109.00',
    ],
    [
      'the goods, but not the membership',
      [[tea, 1]],
      { 1: 1 },
      118,
      'Taxablevalue₹100.00CGST₹9.00SGST₹9.00Total₹118.00',
    ],
  ],
)('credits %s', async (what, items, returned, refundAmount, credited) => {
  const plan = { months: 12, price: 400, discountedPrice: 400 };
  await shop.set('features/membership', { active: true, name: 'Club', plans: [plan] });
  const line = { orderType: 'membership', quantity: 1, price: 400, membershipSettings: { plan } } as const;
  const buyer = await shop.addCustomer({ balance: 1000, cashback: 0 });
  const lines = what.includes('membership') ? [line] : [];
  const { id, orderId, totalAmountToPaid: walletAmount } = await place({ items, lines }, buyer);
  await buyer.settle('payments-completePaymentWithWallet', id, { walletAmount });
  await waitForDocument(id, ({ invoice }) => invoice);
  await moveOrder(admin, { orderId }, 'Dispatched', 'Delivered');
  const request = { order: { id }, returned, refundAmount };
  expect(await admin.call('orders-returnOrderByAdmin', request)).toEqual({ status: true });
  const { text } = await waitForDocument(id, ({ creditNote }) => creditNote);
  expect(text).toContain(`${credited}Refundedtowallet₹${refundAmount}.00`);
  expect(text).not.toContain('Club');
});

it.each([
  ['keeps its total', true],
  ['has a lower total', false],
])('credits a cancelled order that was paid before an item ran out, and %s', async (_, autoConfirmOrder) => {
  const { id, orderId } = await place();
  await customer.settle('payments-ac_paymentWithCash', id);
  await admin.call('payments-updatePaymentComplete', { orderId });
  await shop.merge(`orders/${id}`, { autoConfirmOrder });
  await admin.call('orders-saveUnavailableProducts', { orderId, unavailable: { 0: 1 } });
  const { url } = await generate(id);
  expect((await read(url)).join('')).toContain(
    'Total₹236.00Amountpaid₹354.00Refundforunavailableitems-₹118.00',
  );

  await moveOrder(admin, { orderId }, 'Cancelled');
  const owed = await waitForDocument(id, ({ creditNote }) => creditNote);
  expect(owed.text).toMatch(
    /CreditNote.*Total₹236.00Refundforunavailableitems₹118.00Refundedbythestore₹354.00/,
  );
  await admin.call('orders-recordManualRefund', { orderId, amount: 354, outcome: 'toWallet' });
  const { text } = await waitForDocument(id, ({ creditNote }) => creditNote, owed.url);
  expect(text).toContain('Refundforunavailableitems₹118.00Refundedtowallet₹354.00');
});

it.each([
  ['the goods', tea, [], 55.8, 'Taxablevalue₹310.00CGST₹27.90SGST₹27.90Total₹365.80'],
  ['only a free product', untaxed, ['gift'], 1.8, 'Taxablevalue₹310.00CGST₹0.90SGST₹0.90Total₹311.80'],
])('shows the tax on the surcharge at the rate of %s', async (_, productId, gifts, tax, expected) => {
  const extraCharge = { charge: 11.8, type: 'flat', chargeName: 'Cash fee', maxCharge: 0 };
  await shop.merge('payment/info', { extraCharge });
  await shop.set('settings/freeProductsLimit', { active: true });
  const product = { id: tea, type: 'single', variant: '' };
  const offer = { active: true, orderAmount: 1, perUser: 1, product };
  await shop.set('settings/freeProductsLimit/limits/gift', offer);
  const fields = { autoConfirmOrder: true, freeProductsAdded: gifts };
  const { id } = await place({ items: [[productId, 3]], fields });
  await customer.settle('payments-ac_paymentWithCash', id, { surcharge: extraCharge });
  const { text } = await waitForDocument(id, ({ invoice }) => invoice);
  expect((await shop.readOrder(id)).defaultGst).toBe(tax);
  expect(text).toContain(expected);
});

it.each([
  ['names the difference that rounding each line to whole yen makes', 'JPY', 0, 'Roundoff¥1Total¥421'],
  ['calls any other difference an adjustment', 'INR', 1.2, 'Adjustment₹1.20Total₹422.40'],
])('%s', async (_, currencyCode, added, expected) => {
  await shop.merge('settings/environment', { currencyCode });
  onTestFinished(() => shop.merge('settings/environment', { currencyCode: 'INR' }));
  const addTea = () => shop.addProduct({ prodPrice: 130, gst: 8, gstExclusive: true });
  const { id, totalAmountToPaid } = await place({
    items: [
      [await addTea(), 1],
      [await addTea(), 1],
      [await addTea(), 1],
    ],
  });
  await shop.merge(`orders/${id}`, { totalAmountToPaid: totalAmountToPaid + added });
  expect((await read((await generate(id)).url)).join('')).toContain(expected);
});

it('withdraws the credit note while staff say that a return refunds nothing', async () => {
  const { id, orderId } = await place();
  await customer.settle('payments-ac_paymentWithCash', id);
  await waitForDocument(id, ({ invoice }) => invoice);
  await moveOrder(admin, { orderId }, 'Dispatched', 'Delivered');
  const refund = async (refundAmount: number) => {
    const request = { order: { id }, refundAmount, toWallet: false };
    expect(await admin.call('orders-returnOrderByAdmin', request)).toEqual({ status: true });
  };
  const creditNote = ({ creditNote }: Order) => creditNote;
  await refund(354);
  const { url } = await waitForDocument(id, creditNote);
  await refund(0);
  await vi.waitUntil(async () => (await shop.readOrder(id)).creditNote?.url !== url, { timeout: 40_000 });
  expect((await shop.readOrder(id)).creditNote).toEqual({ status: '', url: '' });
  await refund(118);
  expect((await waitForDocument(id, creditNote)).text).toContain('Total₹118.00');
});

describe('the tax of a sale', () => {
  const goa = { ...homeAddress, state: 'Goa', stateCode: '30' };
  const kerala = { state: homeAddress.state, stateCode: homeAddress.stateCode };
  const shops = {
    'a GST number of Kerala': { gstNo: '32ABCDE1234F1Z5', storeAddress: { ...kerala, stateCode: '29' } },
    'only its state, Kerala': { gstNo: '', storeAddress: kerala },
    neither: { gstNo: '', storeAddress: {} },
  };
  const orders = {
    'delivered in Kerala': {},
    'delivered in Goa': { address: goa },
    collected: { storePickupObj: { charges: 0 } },
  } satisfies Record<string, Partial<Order>>;
  const atHome = 'CGST, SGST in Kerala';

  it.each<
    [shop: keyof typeof shops, order: keyof typeof orders, ofPrivate: string, ofRegisteredInGoa: string]
  >([
    ['a GST number of Kerala', 'delivered in Kerala', atHome, 'IGST in Goa'],
    ['a GST number of Kerala', 'delivered in Goa', 'IGST in Goa', 'IGST in Goa'],
    ['a GST number of Kerala', 'collected', atHome, 'IGST in Goa'],
    ['only its state, Kerala', 'delivered in Kerala', atHome, 'IGST in Goa'],
    ['only its state, Kerala', 'delivered in Goa', 'IGST in Goa', 'IGST in Goa'],
    ['only its state, Kerala', 'collected', atHome, 'IGST in Goa'],
    ['neither', 'delivered in Kerala', 'GST in Kerala', 'GST in Goa'],
    ['neither', 'delivered in Goa', 'GST in Goa', 'GST in Goa'],
    ['neither', 'collected', 'GST', 'GST in Goa'],
  ])('of a shop with %s, %s', async (shopName, kind, forPrivateCustomer, forRegisteredCustomer) => {
    const { gstNo, storeAddress } = shops[shopName];
    const seller = await describeShop({ storeAddress, gstNo });
    const { id } = await place();
    const placed = { ...(await shop.readOrder(id)), id };
    for (const [customerGstNo, expected] of [
      ['', forPrivateCustomer],
      ['30ABCDE1234F1Z5', forRegisteredCustomer],
    ] as const) {
      const order: WithId<Order> = {
        ...{ ...placed, ...orders[kind], status: 'Cancelled' },
        ...{ customerGstNo, billingAddress: customerGstNo ? goa : homeAddress },
      };
      // A subscription's day can go to another address than its purchase was invoiced for.
      const day = { ...order, address: { ...homeAddress, state: 'Karnataka', stateCode: '29' } };
      const documents = [buildInvoice(order, seller), buildCreditNote(day, order, seller)];
      const describeTax = ({ taxNames, references }: Invoice) => {
        const state = references.find(([label]) => label === seller.labels.place_of_supply)?.[1];
        return taxNames.join(', ') + (state ? ` in ${state}` : '');
      };
      expect(documents.map(describeTax)).toEqual([expected, expected]);
    }
  });
});

it('splits GST only in India, not in Australia', async () => {
  await shop.merge('settings/environment', { currencyCode: 'AUD' });
  onTestFinished(() => shop.merge('settings/environment', { currencyCode: 'INR' }));
  await shop.merge('payment/info', { gstNo: '51 824 753 556' });
  const { id } = await place();
  const text = (await read((await generate(id)).url)).join('');
  expect(text).toContain('Taxablevalue$300.00GST$54.00Total$354.00');
  expect(text).toContain('GSTno.:51824753556');
});

it('invoices a reported payment only once staff have found it', async () => {
  await shop.merge('payment/info', { upiManual: { active: true, upiId: 'shop@upi', qrCode: '' } });
  const { id, orderId } = await place();
  await shop.set(paymentProofPath(id), { url: 'proof' });
  const answerReport = async (answer: PaymentAnswer) => {
    const { order, amount } = await shop.choose(await shop.readOrder(id));
    const proof = { order, mode: 'upiManual', screenshot: 'proof' };
    await customer.call('payments-completeManualPayment', proof);
    await admin.call('payments-reviewManualPayment', { orderId, amount, answer });
  };
  await answerReport('refused');
  expect(await listJobs(id)).toEqual([]);
  await answerReport('accepted');
  expect((await waitForDocument(id, ({ invoice }) => invoice)).text).toContain('Amountpaid₹354.00');
});

it('leaves invoices to staff if the shop has switched them off', async () => {
  await shop.merge('payment/info', { generateInvoice: false });
  const { id } = await place();
  await customer.settle('payments-ac_paymentWithCash', id);
  await shop.merge(`orders/${id}`, { status: 'Delivered' });
  // Without an invoice, there is nothing to credit. Switching invoices on adds none to an earlier order.
  await shop.merge('payment/info', { generateInvoice: true });
  await admin.call('orders-returnOrderByAdmin', { order: { id }, refundAmount: 354 });
  const { invoice: generated, creditNote } = await shop.readOrder(id);
  expect([await listJobs(id), generated, creditNote]).toEqual([[], undefined, undefined]);

  await expect(generate(id, customer)).rejects.toMatchObject({ code: 'denied' });
  await expect(generate(id, new TestShopper(await shop.server.connect(), ''))).rejects.toMatchObject({
    code: 'signed-out',
  });
  expect(await generate('missing')).toEqual({ status: 'not_generated' });
  const invoice = await generate(id);
  expect(invoice.status).toBe('generated');
  expect((await shop.readOrder(id)).invoice).toEqual(invoice);
  // The return has to cancel the invoice.
  const { text } = await waitForDocument(id, order => order.creditNote);
  expect(text).toContain('CreditNote');
});

it('breaks 60 lines in several scripts into pages, with IGST for another state', async () => {
  const names = ['बासमती चावल', 'شاي أخضر بالنعناع', 'Green tea '.repeat(8)];
  const items = await Promise.all(
    Array.from({ length: 60 }, async (_, index) => {
      const id = await shop.addProduct({ prodName: names[index % 3], prodPrice: 105, gst: 5 });
      return [id, 1] as const;
    }),
  );
  const { id } = await place({ items, address: { ...homeAddress, state: 'Goa', stateCode: '30' } });
  const pages = await read((await generate(id)).url);
  expect(pages.length).toBeGreaterThan(2);
  for (const page of pages.slice(0, -1)) expect(page).toContain('#ItemQtyPriceTaxableIGSTTotal');
  expect(pages.join('').match(/₹105.00₹100.00₹5.005%₹105.00/g)).toHaveLength(60);
  expect(pages.at(-1)).toContain('Taxablevalue₹6,000.00IGST₹300.00Total₹6,300.00');
});

it("is written in the shop's default language", async () => {
  const { id } = await place();
  const makeDefault = async (language: string) => {
    for (const code of ['en', 'de', 'hi', 'ja'])
      await shop.merge(`languages/${code}`, { isAdded: true, isDefault: code === language });
  };
  const texts = {
    de: /^Velmora.*RechnungRechnungsnr\..*MengePreisNetto.*Nettobetrag300,00₹.*Zuzahlen354,00₹.*Seite1von1$/,
    hi: /टैक्सइनवॉइस.*कुल₹354\.00/,
    ja: /請求書番号.*税抜金額₹300\.00/,
  };
  for (const [code, text] of Object.entries(texts)) {
    await makeDefault(code);
    expect((await read((await generate(id)).url)).join('')).toMatch(text);
  }
  await makeDefault('en');
});

describe('a resale record', () => {
  const details = {
    reseller: { name: 'Asha Traders', gstNo: '32ABCDE1234F1Z5' },
    customer: {
      name: 'Ravi',
      gstNo: '',
      address: {
        complete: '1, Beach Road',
        pincode: '403001',
        city: 'Panaji',
        state: 'Goa',
        stateCode: '30',
      },
    },
    prices: [236],
  };

  it('is saved once, by a reseller on their own order, and gets its own invoice', async () => {
    const reseller = await shop.addCustomer();
    const { id, orderId } = await place({}, reseller);
    const save = (changes = {}, caller = reseller) =>
      caller.call('orders-saveResaleData', { ...details, orderId: id, ...changes });
    await shop.merge('settings/environment', { resellingFeature: true });
    await expect(save()).rejects.toMatchObject({ code: 'denied' });
    for (const { uid } of [reseller, stranger]) await shop.merge(`users/${uid}`, { subRole: 'reseller' });
    await expect(save({}, stranger)).rejects.toMatchObject({ code: 'not-found' });
    for (const malformed of [{ prices: [117] }, { prices: [236, 1] }, { reseller: { name: '', gstNo: '' } }])
      await expect(save(malformed)).rejects.toMatchObject({ code: 'invalid' });
    await shop.merge(`orders/${id}`, { orderType: 'quotation', totalAmountToPaid: 0 });
    await expect(save()).rejects.toThrow('no prices yet');
    await shop.merge(`orders/${id}`, { totalAmountToPaid: 354 });

    await save();
    await save();
    await expect(save({ prices: [300] })).rejects.toMatchObject({ code: 'conflict' });
    const { text, url } = await waitForDocument(id, ({ resale }) => resale?.order.invoice);
    expect(text).toMatch(/AshaTraders.*Ravi.*Taxablevalue₹600.00IGST₹108.00Total₹708.00/);
    expect(text).not.toMatch(/Velmora|₹118/);
    const order = await shop.readOrder(id);
    const unregistered = { ...order.resale!, reseller: { name: 'Asha', gstNo: '' } };
    const seller = await describeShop({ storeAddress: homeAddress, gstNo: '' });
    expect(buildResaleInvoice(order, unregistered, seller)).toMatchObject({
      ...{ title: 'Invoice', taxNames: [] },
      summary: [{ amount: 708 }, { amount: 708, isTotal: true }],
    });
    await admin.call('orders-saveUnavailableProducts', { orderId, unavailable: { 0: 1 } });
    const updated = await waitForDocument(id, ({ resale }) => resale?.order.invoice, url);
    expect(updated.text).toContain('Taxablevalue₹400.00IGST₹72.00Total₹472.00');

    await shop.merge(`orders/${id}`, {
      ...{ status: 'Delivered', payment: { completed: true }, ledger: { paid: { other: 236 } } },
    });
    await admin.call('orders-returnOrderByAdmin', { order: { id }, returned: { 0: 1 }, refundAmount: 118 });
    const rest = await waitForDocument(id, ({ resale }) => resale?.order.invoice, updated.url);
    expect(rest.text).toContain('Taxablevalue₹200.00IGST₹36.00Total₹236.00');

    const [seenByAgent] = await asCaller(shop.store, callers.agent).list('orders', {
      where: [['orderId', '==', orderId]],
    });
    expect(seenByAgent!.resale).toBeUndefined();
  });
});

it.each([
  ['after the purchase was invoiced', true],
  ['before the purchase is invoiced', false],
])(
  'credits each day of a subscription once that was paid and is cancelled %s',
  async (_, generateInvoice) => {
    await shop.merge('payment/info', { generateInvoice });
    const buyer = await shop.addCustomer({ balance: 150, cashback: 0 });
    const dailyDeliveries = { min: 1, max: 10 };
    await shop.set('settings/subscription', { isActive: true, isCashAllowed: true, dailyDeliveries });
    const subscription = { isAllowed: true, dailyDiscount: 25, weeklyDiscount: 0, monthlyDiscount: 0 };
    const productId = await shop.addProduct({ prodPrice: 20.01, gst: 0, productQty: '', subscription });
    const subData = createPlan({ type: 'daily', length: 5, qtyPerDay: 1 });
    const line = { orderType: 'subscription', productId, quantity: 5, subData } as const;
    const purchase = await place({ items: [], lines: [line] }, buyer);
    await buyer.settle('payments-ac_paymentWithCash', purchase.id);
    if (generateInvoice) await waitForDocument(purchase.id, ({ invoice }) => invoice);

    const id = `order-${purchase.orderId!}-0`;
    const { ordersAt } = (await shop.store.read(`subscriptions/${id}`))!;
    onTestFinished(() => void vi.useRealTimers());
    const listDeliveries = () => shop.store.list('orders', { where: [['subscription.id', '==', id]] });
    for (const [index, day] of ordersAt.slice(0, 2).entries()) {
      vi.setSystemTime(fromShopTime(day, '12:00', 'Asia/Kolkata'));
      await shop.runJobs('createDeliveryOrder', id);
      shop.store.events.emit('jobs');
      await expect.poll(listDeliveries).toHaveLength(index + 1);
    }
    const [unpaid, paid] = (await listDeliveries()).sort((a, b) => a.orderId! - b.orderId!);
    const cancel = ({ orderId }: Pick<Order, 'orderId'>) =>
      admin.call('orders-changeStatus', { orderId, status: 'Cancelled' });
    await cancel(unpaid!);
    await buyer.settle('payments-completePaymentWithWallet', purchase.id, { walletAmount: 60.03 });
    await cancel(paid!);
    if (!generateInvoice) await generate(purchase.id);
    const wasPaid = ({ text }: { text: string }) => text.includes('Total₹60.03Paidfromwallet₹60.03');
    const readInvoice = () => waitForDocument(purchase.id, ({ invoice }) => invoice);
    await expect.poll(async () => wasPaid(await readInvoice()), { timeout: 20_000 }).toBe(true);
    await cancel(purchase);
    for (const [order, amount] of [
      [paid!, '₹15.01'],
      [purchase, '₹45.02'],
    ] as const) {
      const { text } = await waitForDocument(order.id, ({ creditNote }) => creditNote);
      expect(text).toMatch(new RegExp(`Againstinvoice\\D*${purchase.orderId!}\\D`));
      expect(text).toContain(`Total${amount}Refundedtowallet${amount}`);
    }
    expect(await shop.readOrder(unpaid!.id)).not.toHaveProperty('creditNote');
    // The purchase has invoiced it.
    expect(await generate(paid!.id)).toEqual({ status: 'not_generated' });
  },
);
