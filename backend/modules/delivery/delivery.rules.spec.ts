import { expect, it } from 'vitest';
import { editRows } from '#domain/cloud/row-edits';
import type { DayOfSlots } from '#domain/delivery/delivery-settings';
import { asCaller, callers } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';

const path = 'features/delivery/manageSlots/Mon Dec 21 2026';
const slot = { start: '09:00 AM', end: '12:00 PM', active: true, orderLimit: 5, orderCreated: 0 };
const store = await openTestStore();
const admin = asCaller(store, callers.admin);

it('keeps delivering everywhere when the first pincode gets its own price', async () => {
  await admin.merge('features/delivery', { deliveryPincodes: [{ pincode: '682001', cost: '40' }] });
  expect(await store.read('features/delivery')).toMatchObject({ isAllowAllPincodes: true });
  await admin.merge('features/delivery', { isAllowAllPincodes: false });
  await admin.merge('features/delivery', { deliveryPincodes: [] });
  expect(await store.read('features/delivery')).toMatchObject({ isAllowAllPincodes: false });
});

it('stores the delivery days from Sunday to Saturday, whichever was added last', async () => {
  await admin.merge('features/delivery', { deliveryDays: ['Wednesday'] });
  const deliveryDays = editRows(['Wednesday'], ['Monday', 'Wednesday']);
  await admin.merge('features/delivery', { deliveryDays });
  expect(await store.read('features/delivery')).toMatchObject({ deliveryDays: ['Monday', 'Wednesday'] });
});

it('keeps the stored order counts when an admin saves the slots', async () => {
  const counted = { ...slot, orderCreated: 3 };
  await store.transaction(tx => tx.set(path, { slots: [counted] } satisfies DayOfSlots));
  const slots = [
    { ...slot, orderLimit: 9 },
    { ...slot, start: '08:00 AM', orderCreated: 7 },
  ];
  await asCaller(store, callers.admin).set(path, { slots });
  expect((await store.read(path))?.slots.map(({ orderCreated }) => orderCreated)).toEqual([3, 0]);
  await expect(asCaller(store, callers.shopper).set(path, { slots })).rejects.toMatchObject({
    code: 'denied',
  });
});
