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
