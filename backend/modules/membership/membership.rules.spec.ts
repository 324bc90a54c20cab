import { expect, it } from 'vitest';
import type { Caller } from '#backend/engine/access/caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';

const store = await openTestStore();
const { admin, ...others } = callers;
const PATH = 'features/membership';
const plan = { months: 3, price: 800, discountedPrice: 799.5 };
const settings = { active: true, name: 'Club', discount: 7.5, maxDiscount: 100, plans: [plan] };

it('lets a manager with the permission save, and keeps the description', async () => {
  await store.transaction(tx => tx.set(PATH, { description: '<p>Join</p>' }));
  await asCaller(store, managerOf('membership-settings')).set(PATH, settings);
  expect(await asCaller(store, others.guest).read(PATH)).toMatchObject({
    ...settings,
    description: '<p>Join</p>',
  });
});

it.each<[string, Caller, object]>([
  ...Object.entries(others).map(([name, caller]): [string, Caller, object] => [
    `a write by ${name}`,
    caller,
    {},
  ]),
  ['a write by a manager without the permission', managerOf('admin-orders'), {}],
  ['a discount above 100%', admin, { discount: 101 }],
  ['a negative cap', admin, { maxDiscount: -1 }],
  ['an oversized threshold', admin, { deliveryFreeAmount: 1e20 }],
  ['an oversized name', admin, { name: 'x'.repeat(1001) }],
  ['a negative price', admin, { plans: [{ ...plan, discountedPrice: -800 }] }],
  ['a discounted price above the price', admin, { plans: [{ ...plan, discountedPrice: 801 }] }],
  ['a plan without an end', admin, { plans: [{ ...plan, months: 1e9 }] }],
  ['two plans of the same length', admin, { plans: [plan, { ...plan, price: 900 }] }],
  ['a malformed plan', admin, { plans: [null] }],
])('rejects %s', (_, caller, fields) =>
  expect(asCaller(store, caller).set(PATH, { ...settings, ...fields })).rejects.toMatchObject({
    code: expect.stringMatching(/denied|signed-out/),
  }),
);
