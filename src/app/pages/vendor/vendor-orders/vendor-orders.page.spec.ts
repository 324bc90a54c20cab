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
