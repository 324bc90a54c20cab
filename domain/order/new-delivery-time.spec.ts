import { expect, it } from 'vitest';
import { slotsDocumentId } from '../delivery/delivery-slots.ts';
import { addDays, shopDay } from '../time/shop-day.ts';
import { weekdays } from '../time/weekdays.ts';
import { findNewDeliveryTime } from './new-delivery-time.ts';
import type { Order } from './order.ts';

const timeZone = 'Asia/Kolkata';
const now = new Date('2026-12-30T06:00:00Z');
const tomorrow = addDays(shopDay(now, timeZone), 1, timeZone);
const slot = { start: '09:00 AM', end: '12:00 PM' };

it.each([
  ['offers the day that the order itself has filled', { ...slot, date: tomorrow }, [tomorrow]],
  ['does not offer a day that others have filled', null, []],
])('%s', (_, place, days) => {
  const order = { status: 'Confirmed', products: [{}], address: { pincode: '' } };
  const delivery = {
    ...{ isDeliverySchedule: true, maxDaysOfDelivery: 1 },
    ...{ deliveryDays: weekdays, timeSchedules: [slot] },
  };
  const full = { ...slot, active: true, orderLimit: 1, orderCreated: 1 };
  const managedDays = [{ id: slotsDocumentId(tomorrow, timeZone), slots: [full] }];
  const offered = findNewDeliveryTime({ ...order, ledger: { slot: place } } as unknown as Order, {
    ...{ delivery, managedDays, now, timeZone },
  });
  expect(offered?.dates.days).toEqual(days);
});
