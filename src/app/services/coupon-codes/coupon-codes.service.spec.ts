import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import type { Coupon } from '#domain/coupon/coupon';
import { loseNextResponse, TestApp } from '../testing/test-app.ts';
import { CouponCodesService } from './coupon-codes.service.ts';

const administrator = '+911000000001';
const shopper = '+911000000005';
let backend: BackendProcess;
let app: TestApp;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(() => {
  app = TestApp.start(backend);
});

const coupon = (name: string, fields: Partial<Coupon> = {}): Omit<Coupon, 'createdAt'> => ({
  ...{ name, qty: 5, usage: 0, perUser: 1, minOrderAmount: 0, type: 'flat', amount: 10, maxDiscount: 0 },
  ...{ validUpto: '2999-12-31', notApplicableProducts: [] },
  ...fields,
});
const names = (coupons: readonly Coupon[] = []) => coupons.map(({ name }) => name).join(' ');

it('lets admins create, edit and delete coupons, and rejects a duplicate name', async () => {
  await app.signIn(administrator);
  await app.request('coupon-codes:addNewCouponCodeSuccess', 'coupon-codes:addNewCouponCode', coupon('FIRST'));
  const again = app.request(
    'coupon-codes:couponCodeAlreadyExists',
    'coupon-codes:addNewCouponCode',
    coupon('FIRST'),
  );
  expect(await again).toEqual(['FIRST']);

  const listed = await app.request('coupon-codes:publishAllCouponCodes', 'coupon-codes:getAllCouponCodes');
  const { id } = listed[0].find(({ name }) => name === 'FIRST')!;
  const [tea, rice] = [{ id: 'tea' }, { id: 'rice' }];
  for (const product of [tea, tea, rice])
    await app.request(
      'coupon-codes:addProductAsNotApplicableSuccess',
      'coupon-codes:addProductAsNotApplicable',
      product,
      id,
    );
  await app.request(
    'coupon-codes:removeNotApplicableProductSuccess',
    'coupon-codes:removeNotApplicableProduct',
    rice,
    id,
  );
  await app.request('coupon-codes:editCouponCodeSuccess', 'coupon-codes:editCouponCode', id, {
    qty: 9,
    usage: 7,
  });
  expect(await app.documents.read(`features/coupons/codes/${id}`)).toMatchObject({
    ...{ qty: 9, usage: 0, notApplicableProducts: [tea] },
  });
  await app.request('coupon-codes:deleteCouponCodeSuccess', 'coupon-codes:deleteCouponCode', id);
  expect(await app.documents.read(`features/coupons/codes/${id}`)).toBeUndefined();
});

it('saves a new coupon again after its first response was lost', async () => {
  await app.signIn(administrator);
  const save = (qty: number) =>
    ['coupon-codes:addNewCouponCode', { ...coupon('AGAIN', { qty }), id: 'again' }] as const;
  loseNextResponse(app, 'features/coupons/codes');
  await app.request('requestFailed', ...save(5));
  await app.request('coupon-codes:addNewCouponCodeSuccess', ...save(6));
  const stored = Object.values(await backend.list<Coupon>('features/coupons/codes'));
  expect(stored.filter(({ name }) => name === 'AGAIN').map(({ qty }) => qty)).toEqual([6]);
});

it('lists the coupons that a customer can use, unless coupon listing is disabled', async () => {
  const put = (id: string, fields: Partial<Coupon>) =>
    backend.put(`features/coupons/codes/${id}`, {
      ...coupon(id),
      createdAt: new Date('2100-01-01'),
      ...fields,
    });
  await put('OPEN', { codAvailable: false });
  await put('OLD', { validUpto: '2020-01-01' });
  await put('GONE', { usage: 5 });
  await put('THEIRS', { specificUsers: { isAllowed: true, users: [{ id: 'other-user' }] } });
  await app.signIn(shopper);
  const service = TestBed.inject(CouponCodesService);
  const shown = names(await service.getCouponCodesForUser());
  expect(shown).toContain('OPEN');
  expect(shown).not.toMatch(/OLD|GONE|THEIRS/);

  await backend.put('features/coupons', { showAllCoupons: false });
  expect(await service.getCouponCodesForUser()).toEqual([]);
  expect(await app.documents.list('features/coupons/codes')).toEqual([]);
  expect(await service.checkCODAvailabilityOfCoupon('OPEN')).toBe(false);
  expect(await service.checkCODAvailabilityOfCoupon('THEIRS')).toBe(true);
  expect(await service.checkCODAvailabilityOfCoupon('nothing')).toBe(true);
});
