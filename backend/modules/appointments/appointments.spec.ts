import { randomUUID } from 'node:crypto';
import { beforeEach, describe, expect, it } from 'vitest';
import { bookableDays } from '#domain/appointment/bookable-days';
import type { ApiError } from '#domain/cloud/api-error';
import type { Product } from '#domain/product/product';
import type { AnyPath } from '#domain/cloud/document-types';
import { packWith, productWith } from '#testing/product';
import type { Caller } from '#backend/engine/access/caller';
import { callFunction } from '#backend/registry/functions';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { startTestServer } from '#backend/testing/start-test-server';

const { backend } = await startTestServer();
const { store } = backend;
const { admin, agent, guest, otherShopper, shopper, vendor } = callers;

const morning = { start: '10:00 AM', end: '11:00 AM' };
const longMorning = { start: '10:00 AM', end: '12:00 PM' };
const closed = { start: '01:00 PM', end: '02:00 PM' };
const plan = {
  maxDays: 4,
  schedules: ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'].map(day => ({
    day,
    active: true,
    schedule: [{ ...morning, slotLimit: 2 }, { ...longMorning, slotLimit: 2 }, closed],
  })),
};
const days = bookableDays({ ...plan, maxDays: 7 }, new Date(), 'Asia/Kolkata');
// Still bookable if the test runs past midnight.
const { date, day } = days[2]!;

const bookable = (fields: Partial<Product> = {}) =>
  productWith({
    ...{ prodName: 'Haircut', prodPrice: 300, discountedPrice: 250, vendorId: 'vera' },
    productType: 'appointment',
    appointment: { schedules: { single: plan, variant: ['Short', 'Long'].map(name => ({ name, ...plan })) } },
    ...fields,
  });

const call = (name: string, argument: object, caller: Caller) =>
  callFunction(name, argument, {
    ...{ caller, backend, clientIp: '', connectionSignal: new AbortController().signal },
  }).catch((error: ApiError) => error.code);
const book = (changes: object = {}, caller: Caller = shopper) => {
  const request = { requestId: randomUUID(), item: { id: 'haircut' }, schedule: { date, slot: morning } };
  return call('appointments-bookAppointment', { ...request, ...changes }, caller);
};
const listBookings = () => store.list('appointments');
const merge = (path: string, fields: object) => store.transaction(tx => tx.merge(path as AnyPath, fields));

beforeEach(() =>
  store.transaction(async tx => {
    for (const collection of ['appointments', 'rateLimits'])
      for (const { id } of await tx.list(collection)) await tx.delete(`${collection}/${id}`);
    await tx.set('users/asha', { name: 'Asha' });
    await tx.set('settings/environment', { multiVendor: true });
    await tx.set('features/multiVendor', { active: true });
    await tx.set('features/multiVendor/vendors/vera', { name: 'Vera', active: true });
    await tx.set('products/haircut', bookable());
    await tx.set('products/haircut/options/kids', bookable({ ptype: 'child', parentId: 'haircut' }));
    const priceList = [packWith({ weight: 'Short' }), packWith({ weight: 'Long', price: 180 })];
    await tx.set('products/massage', bookable({ isPriceList: true, priceList }));
  }),
);

describe('booking', () => {
  it('stores the price, vendor and user that the server knows, once per request', async () => {
    const forged = { item: { id: 'haircut' }, user: { id: 'ravi' }, vendor: { id: '' } };
    for (let attempt = 0; attempt < 3; attempt++)
      expect(await book({ ...forged, requestId: 'same' })).toBe('added');
    expect(await listBookings()).toMatchObject([
      {
        item: { id: 'haircut', name: 'Haircut', price: 250 },
        schedule: { date, day, slot: morning },
        ...{ vendor: { id: 'vera' }, user: { id: 'asha', name: 'Asha' }, status: 'accepted' },
        appointmentId: expect.any(Number),
      },
    ]);
  });

  it('books nothing at another price than the customer has been shown, and tells the new one', async () => {
    const at = (price: number | null) => book({ item: { id: 'haircut', price } });
    expect([await at(200), await at(null)]).toEqual([{ price: 250 }, { price: 250 }]);
    expect(await listBookings()).toEqual([]);
    expect(await at(250)).toBe('added');
  });

  it('stores no price for an appointment whose price is agreed later', async () => {
    await merge('products/haircut', { prodPrice: null, discountedPrice: null });
    expect(await book({ item: { id: 'haircut', price: null } })).toBe('added');
    expect(await listBookings()).toMatchObject([{ item: { price: null } }]);
  });

  it('gives the last place to one of twenty customers who book at once', async () => {
    await book();
    const customers = Array.from({ length: 20 }, (_, index) => ({ ...shopper, uid: `customer-${index}` }));
    const results = await Promise.all(customers.map(customer => book({ slotLimit: 99 }, customer)));
    expect(results.toSorted()).toEqual(['added', ...Array<string>(19).fill('not_available')]);
    expect(await listBookings()).toHaveLength(2);
  });

  it('counts each day, slot and variant separately, and frees the place of a rejected booking', async () => {
    const short = { item: { id: 'massage', variant: 'Short' } };
    expect([await book(short), await book(short), await book(short)]).toEqual([
      'added',
      'added',
      'not_available',
    ]);
    const [first] = await listBookings();
    expect(await book({ item: { id: 'massage', variant: 'Long' } })).toBe('added');
    expect(await book({ ...short, schedule: { date, slot: longMorning } }, otherShopper)).toBe('added');
    expect(await book({ ...short, schedule: { date: days[3]!.date, slot: morning } })).toBe('added');
    await asCaller(store, admin).update(`appointments/${first!.id}`, { status: 'rejected' });
    const third = { ...shopper, uid: 'third' };
    expect([await book(short, third), await book(short, third)]).toEqual(['added', 'not_available']);
  });

  it("names the times that are full, for the vendor's limit as well, and nothing else about others' bookings", async () => {
    const findFull = (item: object, caller: Caller = otherShopper) =>
      call('appointments-findFullTimes', { item, date }, caller);
    const kids = { id: 'kids', parentId: 'haircut' };
    await book({ item: kids });
    expect(await findFull(kids)).toEqual([]);
    await book({ item: kids });
    expect(await findFull(kids)).toEqual([morning]);
    expect(await findFull({ id: 'haircut' })).toEqual([]);
    await merge('features/multiVendor/vendors/vera', { appointmentSlotLimit: 2 });
    expect(await findFull({ id: 'haircut' })).toEqual([morning]);
    expect(await findFull({ id: 'gone' })).toEqual([]);
    expect(await findFull(kids, guest)).toBe('signed-out');
  });

  it('counts the bookings that a variant had under its earlier name', async () => {
    for (let count = 0; count < 2; count++) await book({ item: { id: 'massage', variant: 'Short' } });
    const renamed = packWith({ weight: 'Quick', formerNames: ['Short'] });
    const appointment = { schedules: { variant: [{ name: 'Quick', ...plan }] } };
    await merge('products/massage', { priceList: [renamed], appointment });
    expect(await book({ item: { id: 'massage', variant: 'Quick' } })).toBe('not_available');
  });

  it('does not let an invented variant escape the limit of a product without variants', async () => {
    await Promise.all([book(), book()]);
    expect(await book({ item: { id: 'haircut', variant: 'Short' } })).toBe('not_available');
  });

  it.each([
    [1, true, 'not_available'],
    [0, true, 'added'],
    [1, false, 'added'],
  ])('applies a vendor limit of %i across products (several vendors: %s)', async (limit, active, result) => {
    await merge('features/multiVendor/vendors/vera', { appointmentSlotLimit: limit });
    await merge('features/multiVendor', { active });
    expect(await book({ item: { id: 'massage', variant: 'Long' } })).toBe('added');
    expect(await book()).toBe(result);
  });

  it.each<[string, object, string, Partial<Product>?]>([
    ['a closed slot', { schedule: { date, slot: closed } }, 'not_available'],
    ['an invented slot', { schedule: { date, slot: { ...morning, end: '11:01 AM' } } }, 'not_available'],
    ['a day too far ahead', { schedule: { date: days[6]!.date, slot: morning } }, 'not_available'],
    ['a past day', { schedule: { date: '01-01-2020', slot: morning } }, 'not_available'],
    ['a missing product', { item: { id: 'nothing' } }, 'not_available'],
    ['a missing variant', { item: { id: 'massage' } }, 'not_available'],
    ['a product that is switched off', {}, 'not_available', { status: false }],
    [
      'an option of a product that is switched off',
      { item: { id: 'kids', parentId: 'haircut' } },
      'not_available',
      { status: false },
    ],
    ['a product that is not booked', {}, 'not_available', { productType: 'quotation' }],
    ['a path as the product id', { item: { id: 'haircut/options/x' } }, 'invalid'],
    ['an oversized date', { schedule: { date: 'x'.repeat(501), slot: morning } }, 'invalid'],
  ])('refuses %s', async (_, changes, result, fields = {}) => {
    await merge('products/haircut', fields);
    expect(await book(changes)).toBe(result);
    expect(await listBookings()).toEqual([]);
  });

  const openSlots = async (count: number) => {
    const slots = Array.from({ length: count }, (_, index) => ({ start: `${index}`, end: 'noon' }));
    const schedule = slots.map(slot => ({ ...slot, slotLimit: 1 }));
    const schedules = plan.schedules.map(({ day }) => ({ day, active: true, schedule }));
    await merge('products/haircut', { appointment: { schedules: { single: { ...plan, schedules } } } });
    return (index: number, caller?: Caller) => book({ schedule: { date, slot: slots[index]! } }, caller);
  };

  it('gives one customer all places that are free, and nobody more', async () => {
    const bookSlot = await openSlots(3);
    for (let index = 0; index < 3; index++) expect(await bookSlot(index)).toBe('added');
    expect(await bookSlot(2, otherShopper)).toBe('not_available');
  });

  it('gives a customer ten places at a time, and thirty a day if staff reject them', async () => {
    const bookSlot = await openSlots(40);
    for (let round = 0; round < 3; round++) {
      for (let index = 0; index < 10; index++) expect(await bookSlot(index)).toBe('added');
      expect(await bookSlot(10)).toBe('too-many');
      for (const { id } of await listBookings()) await merge(`appointments/${id}`, { status: 'rejected' });
    }
    expect(await bookSlot(0)).toBe('too-many');
    expect(await bookSlot(0, otherShopper)).toBe('added');
  });

  it('is for customers only', async () => {
    const others = [guest, agent, vendor, managerOf(), admin];
    const results = await Promise.all(others.map(caller => book({}, caller)));
    expect(results).toEqual(['signed-out', 'denied', 'denied', 'denied', 'denied']);
  });
});

describe('access rules', () => {
  const everyone = { guest, shopper, otherShopper, agent, vendor, manager: managerOf(), admin };
  const PATH = 'appointments/booked';
  type Operation = (as: ReturnType<typeof asCaller>) => Promise<boolean | void>;

  it.each<[string, Operation, string[], string?]>([
    ['read it', async as => !!(await as.read(PATH)), ['shopper', 'manager', 'admin']],
    [
      'find it by its customer',
      async as => (await as.list('appointments', { where: [['user.id', '==', 'asha']] })).length > 0,
      ['shopper', 'manager', 'admin'],
    ],
    ['reject it', as => as.update(PATH, { status: 'rejected' }), ['manager', 'admin']],
    ['accept it again', as => as.update(PATH, { status: 'accepted' }), [], 'rejected'],
    ['change its price', as => as.update(PATH, { 'item.price': 1 }), []],
    ['delete it', as => as.delete(PATH), []],
    ['write a new one', as => as.set('appointments/new', { user: { id: 'asha' }, status: 'accepted' }), []],
  ])('decides who may %s', async (_, operation, expected, status = 'accepted') => {
    const allowed: string[] = [];
    for (const [name, caller] of Object.entries(everyone)) {
      await merge(PATH, {
        user: { id: 'asha' },
        item: { price: 250 },
        schedule: { date, slot: morning },
        status,
      });
      if ((await operation(asCaller(store, caller)).catch(() => false)) !== false) allowed.push(name);
    }
    expect(allowed).toEqual(expected);
  });
});
