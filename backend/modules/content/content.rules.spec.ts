import { expect, it } from 'vitest';
import { asCaller, callers } from '#backend/testing/as-caller';
import type { FormInput } from '#domain/page/widget';
import type { Product } from '#domain/product/product';
import { openTestStore } from '#backend/engine/testing/open-test-store';

const { guest, shopper, vendor, admin } = callers;
const store = await openTestStore();
const vera = `features/multiVendor/vendors/${vendor.uid}` as const;
const copy = 'widgets/w1/products/p1';
await store.transaction(async tx => {
  await tx.set(vera, { name: 'Vera', phone: '+919000000001', approveAllProducts: true });
  await tx.set(copy, { data: { prodName: 'Tea', purchasePrice: 40 } as Product });
  const inputs: FormInput[] = [
    { name: 'Wish', type: 'text', required: true },
    { name: 'Email', type: 'email' },
    { name: 'Teas', type: 'select', multiple: true, options: ['Green', 'Black'] },
  ];
  await tx.set('widgets/survey', { inputs });
  await tx.set('widgets/wishes', { inputs, multipleSubmissions: true });
});

it.each([
  ['a guest', guest, false, false],
  ['the vendor', vendor, true, false],
  ['an administrator', admin, true, true],
])(
  'checks whether %s sees vendor phone numbers and purchase prices',
  async (_, caller, seesPhone, seesCosts) => {
    const client = asCaller(store, caller);
    expect('phone' in (await client.read(vera))!).toBe(seesPhone);
    expect('purchasePrice' in (await client.read(copy))!.data).toBe(seesCosts);
  },
);

it.each([
  ['submits a form', shopper, 'survey', 'asha', true],
  ['submits a single-submission form again', shopper, 'survey', 'asha', false],
  ['submits another form', shopper, 'wishes', 'asha', true],
  ['submits a multiple-submission form again', shopper, 'wishes', 'asha', true],
  ['submits as another user', shopper, 'wishes', 'ravi', false],
  ['submits a form that does not exist', shopper, 'nothing', 'asha', false],
  ['is a guest', guest, 'wishes', '', false],
])('checks a user who %s', async (_, caller, widgetId, userId, allowed) => {
  const submission = { widgetId, userId, formData: { Wish: 'Tea' }, createdAt: new Date() };
  const submitted = asCaller(store, caller).set(`forms/${crypto.randomUUID()}`, submission);
  await (allowed ? submitted : expect(submitted).rejects.toMatchObject({ code: 'denied' }));
});

it.each<[string, object, boolean]>([
  ['valid answers', { Wish: 'Tea', Email: 'asha@example.com', Teas: ['Green'] }, true],
  ['optional fields that were cleared', { Wish: 'Tea', Email: null, Teas: null }, true],
  ['no answer to a required field', { Wish: '' }, false],
  ['an invalid email address', { Wish: 'Tea', Email: 'asha' }, false],
  ['too long an answer', { Wish: 'x'.repeat(1001) }, false],
  ['an answer that is no text', { Wish: { length: 3 } }, false],
  ['a field that the form lacks', { Wish: 'Tea', Photo: '/files/photo.jpg' }, false],
])('checks a form with %s', async (_, formData, allowed) => {
  const submission = { widgetId: 'wishes', userId: 'ravi', formData, createdAt: new Date() };
  const submitted = asCaller(store, callers.otherShopper).set(`forms/${crypto.randomUUID()}`, submission);
  await (allowed ? submitted : expect(submitted).rejects.toMatchObject({ code: 'denied' }));
});

it('shows users only their own form submissions', async () => {
  expect(await asCaller(store, shopper).list('forms')).toHaveLength(3);
  expect(await asCaller(store, vendor).list('forms')).toEqual([]);
});

const { uid: userId } = callers.agent;
const answer = { widgetId: 'wishes', userId, formData: { Wish: 'Tea' }, createdAt: new Date() };

it.each<[string, number, (index: number) => Promise<void>]>([
  ['answers of one user', 60, index => asCaller(store, callers.agent).set(`forms/${index}`, answer)],
  [
    'times that a vendor closes or reopens the store',
    20,
    index => asCaller(store, vendor).merge(vera, { activeByVendor: index % 2 > 0 }),
  ],
])('limits the %s in an hour', async (_, limit, send) => {
  for (let index = 0; index < limit; index++) await send(index);
  await expect(send(limit)).rejects.toMatchObject({ code: 'too-many' });
});
