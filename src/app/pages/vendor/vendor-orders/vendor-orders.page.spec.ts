import { ApiError } from '#domain/cloud/api-error';
import { VendorOrders } from '#app/services/vendor/vendor-orders';
import { openScreen } from '../../testing/open-screen.ts';
import VendorOrdersPage from './vendor-orders.page.ts';

it.each([
  ['was switched off', 'denied', 'ADMIN_ORDERS.vendor_inactive'],
  ['could not be answered', 'internal', 'SHARED.some_issue_msg'],
] as const)('tells a vendor who %s why there are no orders', async (_, code, message) => {
  const watchOrders: VendorOrders['watchOrders'] = async (limit, { onError }) => onError(new ApiError(code));
  const { find } = await openScreen(VendorOrdersPage, {
    providers: [{ provide: VendorOrders, useValue: { watchOrders } }],
  });
  expect(find('app-empty-state').textContent).toContain(message);
});

it('shows that it loads while it repeats a request for more orders that failed', async () => {
  const watchOrders = vi.fn<VendorOrders['watchOrders']>(async () => {});
  const { page, press, settled } = await openScreen(VendorOrdersPage, {
    providers: [{ provide: VendorOrders, useValue: { watchOrders } }],
  });
  const [, watcher] = watchOrders.mock.lastCall!;
  watcher.onValue({ orders: [], hasMore: true });
  watcher.onError(new ApiError('unavailable'));
  await settled();
  await press('app-load-more ion-button');
  expect(page.querySelector('app-load-more .retrying')).not.toBeNull();
});
