import { expect, it } from 'vitest';
import { asCaller, callers } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';

const { guest, shopper, vendor, admin } = callers;
const store = await openTestStore();
const vera = `features/multiVendor/vendors/${vendor.uid}`;
const copy = 'widgets/w1/products/p1';
await store.transaction(async tx => {
  await tx.set(vera, { name: 'Vera', phone: '+919000000001', approveAllProducts: true });
  await tx.set(copy, { data: { prodName: 'Tea', purchasePrice: 40 } });
  await tx.set('widgets/survey', { formTitle: 'How are we?' });
  await tx.set('widgets/wishes', { formTitle: 'What do you miss?', multipleSubmissions: true });
});

it.each([
  ['a guest', guest, false, false],
  ['the vendor', vendor, true, false],
  ['an administrator', admin, true, true],
])(
  'checks whether %s sees vendor phone numbers and purchase prices',
  async (_, caller, seesPhone, seesCosts) => {
    const client = asCaller(store, caller);
    expect('phone' in (await client.read<object>(vera))!).toBe(seesPhone);
    expect('purchasePrice' in (await client.read<{ data: object }>(copy))!.data).toBe(seesCosts);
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
  const submission = { widgetId, userId, formData: { Age: 30 }, createdAt: new Date() };
  const submitted = asCaller(store, caller).set(`forms/${crypto.randomUUID()}`, submission);
  await (allowed ? submitted : expect(submitted).rejects.toMatchObject({ code: 'denied' }));
});

it('shows users only their own form submissions', async () => {
  expect(await asCaller(store, shopper).list('forms')).toHaveLength(3);
  expect(await asCaller(store, vendor).list('forms')).toEqual([]);
});
