import { TestBed } from '@angular/core/testing';
import { toVendorOrderView, type VendorOrderView } from '#domain/vendor/vendor-order';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { VendorOrders } from '#app/services/vendor/vendor-orders';
import { openScreen } from '../../testing/open-screen.ts';
import VendorOrderDetailsPage from './vendor-order-details.page.ts';

const order = toVendorOrderView(
  {
    ...{ id: 'o1', orderId: 57, status: 'Confirmed', createdAt: new Date(0), unavailable: { 0: 1 } },
    products: [{ name: 'Salt', quantity: 3, price: 28, vendorId: 'fathima' }],
  } as never,
  'fathima',
);

it('asks the vendor only for what staff have not marked unavailable, and reports only their own shortage', async () => {
  const setVendorStatus = vi.fn().mockResolvedValue('saved');
  const watchOrder = async (_: string, { onValue }: { onValue: (order: VendorOrderView) => void }) =>
    onValue(order);
  const { find, page, press } = await openScreen(VendorOrderDetailsPage, {
    state: { orderDocId: 'o1', order },
    providers: [{ provide: VendorOrders, useValue: { setVendorStatus, watchOrder } }],
  });
  vi.spyOn(TestBed.inject(Dialogs), 'presentFinalResult').mockResolvedValue();
  expect(find('.accepted').textContent).toContain(': 2');

  await press('ion-footer ion-button');
  expect(setVendorStatus).toHaveBeenLastCalledWith('o1', { status: 'notSet', unavailable: { 0: 0 } });
  page.querySelectorAll<HTMLElement>('app-quantity-stepper button')[1]!.click();
  await press('ion-footer ion-button');
  expect(setVendorStatus).toHaveBeenLastCalledWith('o1', { status: 'notSet', unavailable: { 0: 2 } });
});
