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
])("%s reads a vendor's phone number: %s, and what the shop paid: %s", async (_, who, phone, paid) => {
  const shop = asCaller(store, who);
  expect('phone' in (await shop.read<object>(vera))!).toBe(phone);
  expect('purchasePrice' in (await shop.read<{ data: object }>(copy))!.data).toBe(paid);
});

it.each([
  ['fills in a form', shopper, 'survey', 'asha', true],
  ['does it again', shopper, 'survey', 'asha', false],
  ['fills in another', shopper, 'wishes', 'asha', true],
  ['does that again, since she may', shopper, 'wishes', 'asha', true],
  ['answers for her neighbour', shopper, 'wishes', 'ravi', false],
  ['answers what nobody asked', shopper, 'nothing', 'asha', false],
  ['is a guest', guest, 'wishes', '', false],
])('somebody who %s', async (_, who, widgetId, userId, allowed) => {
  const answer = { widgetId, userId, formData: { Age: 30 }, createdAt: new Date() };
  const submitted = asCaller(store, who).set(`forms/${crypto.randomUUID()}`, answer);
  await (allowed ? submitted : expect(submitted).rejects.toMatchObject({ code: 'denied' }));
});

it('shows people their own answers alone', async () => {
  expect(await asCaller(store, shopper).list('forms')).toHaveLength(3);
  expect(await asCaller(store, vendor).list('forms')).toEqual([]);
});
