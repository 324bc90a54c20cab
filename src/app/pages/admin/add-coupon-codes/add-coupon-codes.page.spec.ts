import { openScreen } from '../../testing/open-screen.ts';
import AddCouponCodesPage from './add-coupon-codes.page.ts';

it.each([
  ['2020-01-01', 0],
  ['2999-12-31', 1],
])('a new coupon valid until %s is saved %i times', async (day, count) => {
  const { page, emit, type, press, published } = await openScreen(AddCouponCodesPage);
  await emit('coupon-codes:noCouponCodes');
  for (const { id } of page.querySelectorAll('input')) await type(`#${id}`, '50');
  await type('input[type=date]', day);
  await press('.save');
  const saves = published.mock.calls.filter(([topic]) => topic === 'coupon-codes:addNewCouponCode');
  expect(saves).toHaveLength(count);
});

it.each([
  ['total uses', 2, { qty: 75 }],
  ['discount', 5, { type: 'percentage', amount: 75, maxDiscount: 50 }],
])('an edit of the %s leaves the other fields to colleagues', async (_, field, fields) => {
  const coupon = { id: 'tea', name: 'TEA', qty: 5, perUser: 1, minOrderAmount: 100, validUpto: '2999-12-31' };
  const state = { editCodeData: { ...coupon, type: 'percentage', amount: 10, maxDiscount: 50 } };
  const { page, emit, type, press, published } = await openScreen(AddCouponCodesPage, { state });
  await emit('coupon-codes:noCouponCodes');
  await type(`#${page.querySelectorAll('input')[field - 1]!.id}`, '75');
  await press('.save');
  expect(published).toHaveBeenLastCalledWith('coupon-codes:editCouponCode', 'tea', fields);
});
