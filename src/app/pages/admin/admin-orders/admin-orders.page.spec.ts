import { getDebugNode } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { openScreen } from '#app/pages/testing/open-screen';
import { UserService } from '#app/services/user/user.service';
import AdminOrdersPage from './admin-orders.page.ts';

const orderWith = (name: string) =>
  ({
    id: 'o1',
    orderId: 1,
    status: 'Pending',
    payment: {},
    products: [{ productId: name, name, quantity: 1 }],
  }) as unknown as WithId<Order>;

it('keeps showing the products to deliver until they have been read again on the next visit', async () => {
  const getProductsNeedToDeliverForAdmin = vi.fn().mockResolvedValueOnce([orderWith('Rice')]);
  const { page, settled } = await openScreen(AdminOrdersPage, {
    providers: [{ provide: UserService, useValue: { getProductsNeedToDeliverForAdmin } }],
  });
  const component = getDebugNode(page)!.componentInstance as AdminOrdersPage;
  component['tab'].set(2);
  await settled();
  expect(page.textContent).toContain('Rice');

  let resolve: (orders: WithId<Order>[]) => void = () => undefined;
  getProductsNeedToDeliverForAdmin.mockReturnValueOnce(new Promise(settle => (resolve = settle)));
  component.ionViewWillEnter();
  await vi.waitFor(() => expect(getProductsNeedToDeliverForAdmin).toHaveBeenCalledTimes(2));
  expect(page.textContent).toContain('Rice');
  resolve([orderWith('Lentils')]);
  await settled();
  expect(page.textContent).toContain('Lentils');
});

it('finds the products to deliver by the order number as it is shown', async () => {
  const orders = [orderWith('Rice'), { ...orderWith('Lentils'), orderId: 2 }];
  const { page, settled } = await openScreen(AdminOrdersPage, {
    environment: { orderIdPrefix: 'ORD' },
    providers: [{ provide: UserService, useValue: { getProductsNeedToDeliverForAdmin: async () => orders } }],
  });
  const component = getDebugNode(page)!.componentInstance as AdminOrdersPage;
  component['tab'].set(2);
  component['searchOrder'].set('ORD2');
  await settled();
  expect(page.textContent).toContain('Lentils');
  expect(page.textContent).not.toContain('Rice');
});
