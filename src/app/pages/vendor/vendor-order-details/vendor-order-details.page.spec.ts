import { TestBed } from '@angular/core/testing';
import type { VendorLineStatus } from '#domain/order/order-line';
import { toVendorOrderView, type VendorOrderView } from '#domain/vendor/vendor-order';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { VendorOrders } from '#app/services/vendor/vendor-orders';
import { openScreen } from '../../testing/open-screen.ts';
import VendorOrderDetailsPage from './vendor-order-details.page.ts';

async function open(markedByStaff: number, status: VendorLineStatus = 'notSet') {
  const vendorStatus = { id: 'fathima', status, unavailableQty: 0 };
  const order = toVendorOrderView(
    {
      ...{ id: 'o1', orderId: 57, status: 'Confirmed', createdAt: new Date(0) },
      ...{ unavailable: { 0: markedByStaff } },
      products: [{ name: 'Salt', quantity: 3, price: 28, vendorId: 'fathima', vendorStatus }],
    } as never,
    'fathima',
  );
  const setVendorStatus = vi.fn().mockResolvedValue('saved');
  const watchOrder = async (_: string, { onValue }: { onValue: (order: VendorOrderView) => void }) =>
    onValue(order);
  const screen = await openScreen(VendorOrderDetailsPage, {
    state: { orderDocId: 'o1', order },
    providers: [{ provide: VendorOrders, useValue: { setVendorStatus, watchOrder } }],
  });
  return { ...screen, setVendorStatus };
}

it.each<[marked: number, VendorLineStatus, accepted: string | undefined]>([
  [0, 'prepared', undefined],
  [1, 'prepared', '2'],
  [3, 'prepared', '0'],
  [3, 'notSet', undefined], // the counter shows it
  [3, 'cancelled', undefined],
])(
  'tells the vendor what is left of a line of 3 if staff have marked %i unavailable: %s',
  async (marked, status, accepted) => {
    const { page } = await open(marked, status);
    expect(page.querySelector('.accepted')?.textContent.split(': ')[1]?.trim()).toBe(accepted);
  },
);

it('asks the vendor only for what staff have not marked unavailable, and reports only their own shortage', async () => {
  const { find, page, press, setVendorStatus } = await open(1);
  vi.spyOn(TestBed.inject(Dialogs), 'presentFinalResult').mockResolvedValue();
  expect(find('.accepted').textContent).toContain(': 2');

  await press('ion-footer ion-button');
  expect(setVendorStatus).toHaveBeenLastCalledWith('o1', { status: 'notSet', unavailable: { 0: 0 } });
  page.querySelectorAll<HTMLElement>('app-quantity-stepper button')[1]!.click();
  await press('ion-footer ion-button');
  expect(setVendorStatus).toHaveBeenLastCalledWith('o1', { status: 'notSet', unavailable: { 0: 2 } });
});
