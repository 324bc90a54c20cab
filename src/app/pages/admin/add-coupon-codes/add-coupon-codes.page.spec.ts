import { openScreen } from '../../testing/open-screen.ts';
import AddCouponCodesPage from './add-coupon-codes.page.ts';

it.each([
  ['2020-01-01', 0],
  ['2999-12-31', 1],
])('a new coupon valid until %s is saved %i times', async (day, count) => {
  const { page, type, press, published } = await openScreen(AddCouponCodesPage);
  for (const { id } of page.querySelectorAll('input')) await type(`#${id}`, '50');
  await type('input[type=date]', day);
  await press('.save');
  const saves = published.mock.calls.filter(([topic]) => topic === 'coupon-codes:addNewCouponCode');
  expect(saves).toHaveLength(count);
});
