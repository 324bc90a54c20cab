import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import { openScreen } from '../../../testing/open-screen.ts';
import UserSubscriptionsPage from './user-subscriptions.page.ts';

it('reloads the list when a subscription cannot be changed', async () => {
  const screen = await openScreen(UserSubscriptionsPage);
  const milk: Partial<WithId<ProductSubscription>> = {
    id: 'milk',
    active: true,
    product: { prodName: 'Milk' } as ProductSubscription['product'],
    ordersAt: ['2026-12-28'],
    orderCreated: 0,
    qtyPerDay: 1,
    totalDeliveries: 1,
    createdAt: new Date('2026-12-27'),
  };
  await screen.emit('product-subscriptions:publishSubscriptionsOfUser', [
    milk as WithId<ProductSubscription>,
  ]);
  screen.answer('product-subscriptions:toggleActive', () => Promise.reject(new ApiError('not-found')));
  await screen.press('app-subscription-card ion-button:last-child');
  expect(screen.published).toHaveBeenCalledWith('product-subscriptions:toggleActive', 'milk', false, 0);
  expect(screen.published).toHaveBeenLastCalledWith('product-subscriptions:getSubscriptionsOfUser');
  expect(screen.notified).toHaveBeenCalledWith('some_issue_msg');
});
