import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import { Documents } from '#app/platform/cloud/documents';
import { openScreen } from '../../../testing/open-screen.ts';
import UserSubscriptionsPage from './user-subscriptions.page.ts';

const milk = {
  id: 'milk',
  active: true,
  product: { prodName: 'Milk' } as ProductSubscription['product'],
  ordersAt: ['2026-12-28'],
  orderCreated: 0,
  qtyPerDay: 1,
  totalDeliveries: 1,
  createdAt: new Date('2026-12-27'),
} as Partial<ProductSubscription> as WithId<ProductSubscription>;

it('says that staff have closed the day of the next delivery', async () => {
  const watch = (_: string, __: object, onUpdate: (days: readonly object[]) => void) => {
    onUpdate([{ id: 'Mon Dec 28 2026', slots: [{ active: false }] }]);
    return { stop: () => undefined };
  };
  const screen = await openScreen(UserSubscriptionsPage, {
    providers: [{ provide: Documents, useValue: { watch } }],
  });
  const bread = { ...milk, id: 'bread', ordersAt: ['2026-12-29'] };
  await screen.emit('product-subscriptions:publishSubscriptionsOfUser', [milk, bread]);
  const cards = [...screen.page.querySelectorAll('app-subscription-card')];
  expect(cards.map(({ textContent }) => textContent.includes('planned_time_closed'))).toEqual([true, false]);
});

it.each([
  ['waits', '2026-12-28', {}, ['waiting', 'waiting_shop']],
  ['has moved to the end', '2026-12-27', {}, ['postponed', 'postponed_shop']],
  [
    'came later on the same day',
    '2026-12-28',
    { ordersAt: ['2026-12-28', '2026-12-29'], orderCreated: 1 },
    [],
  ],
  ['was waiting when the subscription was paused', '2026-12-28', { active: false }, []],
])('says why a delivery %s, as long as it matters', async (_, day, changes, expected) => {
  const screen = await openScreen(UserSubscriptionsPage);
  const row = { ...milk, ...changes, postponed: { day, reason: 'shop' } as const };
  await screen.emit('product-subscriptions:publishSubscriptionsOfUser', [row]);
  const text = screen.page.querySelector('app-subscription-card')!.textContent;
  expect(text.match(/\b(waiting|postponed)(_shop)?\b/g) ?? []).toEqual(expected);
});

it('leads to the order that has to be paid before the next delivery', async () => {
  const screen = await openScreen(UserSubscriptionsPage);
  const postponed = { day: '2026-12-27', reason: 'unpaid', orderId: 7 } as const;
  const bread = { ...milk, id: 'bread', postponed: { ...postponed, reason: 'shop' } as const };
  await screen.emit('product-subscriptions:publishSubscriptionsOfUser', [bread, { ...milk, postponed }]);
  expect(screen.page.querySelectorAll('[slot=postponed]')).toHaveLength(1);
  await screen.press('[slot=postponed]');
  expect(screen.navigateForward).toHaveBeenCalledWith('user-order-details', { state: { orderId: 7 } });
});

it('reloads the list when a subscription cannot be changed', async () => {
  const screen = await openScreen(UserSubscriptionsPage);
  await screen.emit('product-subscriptions:publishSubscriptionsOfUser', [milk]);
  screen.answer('product-subscriptions:toggleActive', () => Promise.reject(new ApiError('not-found')));
  await screen.press('app-subscription-card ion-button:last-child');
  expect(screen.published).toHaveBeenCalledWith('product-subscriptions:toggleActive', 'milk', false, 0);
  expect(screen.published).toHaveBeenLastCalledWith('product-subscriptions:getSubscriptionsOfUser');
  expect(screen.notified).toHaveBeenCalledWith('some_issue_msg');
});
