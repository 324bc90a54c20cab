import type { Provider } from '@angular/core';
import { EMPTY } from 'rxjs';
import { ApiError } from '#domain/cloud/api-error';
import type { PickDropRequest } from '#domain/pick-drop/pick-drop-order';
import { RequestFailure } from '#app/bus/bus';
import { openScreen } from '#app/pages/testing/open-screen';
import { showLabelParameters } from '#app/platform/labels/testing/show-label-parameters';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { PickDropService } from '#app/services/pick-drop/pick-drop.service';
import { ShopConnections } from '#app/services/shared/shop-connections';
import PickAndDropPage from './pick-and-drop.page.ts';

const settings = { active: true, deliveryByWeight: { baseCost: 50, baseWeight: 5, cost: 10 }, gst: 18 };
const location = {
  address: { address: 'Rose Street', state: 'Kerala' },
  latLng: { lat: 10, lng: 76 },
  pickupDate: '2026-12-19T09:00:00',
  pickupTime: '2026-12-01T19:30:00',
};

showLabelParameters();

async function open(providers: Provider[] = []) {
  const getDeliveryCost = vi.fn<() => Promise<number>>().mockResolvedValue(23.456);
  const createOrder = vi
    .fn<PickDropService['createOrder']>()
    .mockResolvedValue(new RequestFailure(new Error()));
  const isBooked = vi.fn<(request: PickDropRequest) => Promise<boolean | undefined>>();
  const openModal = vi.fn().mockResolvedValue(location);
  const screen = await openScreen(PickAndDropPage, {
    providers: [
      ...providers,
      { provide: ModalPages, useValue: { open: openModal } },
      {
        provide: PickDropService,
        useValue: {
          getPickDropSettings: async () => settings,
          getOrders: () => EMPTY,
          getDeliveryCost,
          createOrder,
          isBooked,
        },
      },
    ],
  });
  const choosePickup = () => screen.press('ion-item:first-of-type');
  const chooseDrop = () => screen.press('ion-item:last-of-type');
  const price = () => screen.find('ion-footer ion-button .amount')?.textContent;
  return { ...screen, chooseDrop, choosePickup, createOrder, getDeliveryCost, isBooked, openModal, price };
}

it('asks for the pickup first, and shows a price only for the current pair of addresses', async () => {
  const { chooseDrop, choosePickup, getDeliveryCost, notified, openModal, page, press, price } = await open();
  await chooseDrop();
  expect(notified).toHaveBeenCalledWith('pickup_location');
  expect(openModal).not.toHaveBeenCalled();
  await choosePickup();
  await chooseDrop();
  expect(price()).toBe('$86.68');

  getDeliveryCost.mockRejectedValueOnce(new ApiError('not-found'));
  await chooseDrop();
  expect(page.textContent).toContain('PICKUP_NAVIGATION.invalid_address');
  expect(price()).toBeUndefined();

  getDeliveryCost.mockResolvedValueOnce(0);
  await chooseDrop();
  expect(price()).toBe('$59.00');
  await choosePickup();
  expect(price()).toBeUndefined();
  await press('ion-footer ion-button');
  expect(notified).toHaveBeenLastCalledWith('provide_both_pickup_drop');
});

it('says that the service is not available if the shop has switched it off meanwhile', async () => {
  const { chooseDrop, choosePickup, find, getDeliveryCost } = await open();
  getDeliveryCost.mockRejectedValue(new ApiError('conflict'));
  await choosePickup();
  await chooseDrop();
  expect(find('app-empty-state').textContent).toContain('SHARED.not_available');
  expect(find('ion-footer')).toBeNull();
});

it('refuses a heavy package below the base weight, and repeats the same request after a failure', async () => {
  const { chooseDrop, choosePickup, createOrder, find, press, settled, type } = await open();
  await choosePickup();
  await chooseDrop();
  find('ion-radio-group').dispatchEvent(new CustomEvent('ionChange', { detail: { value: 'more_than' } }));
  await settled();
  await type('ion-input', '2');
  await press('ion-footer ion-button');
  expect(find('app-field-error').textContent).toBe('ADMIN_KIT.min');

  await type('ion-input', '8');
  await press('ion-footer ion-button');
  await press('ion-footer ion-button');
  const [first, ...retries] = createOrder.mock.calls.map(([request]) => request);
  expect(first).toMatchObject({ cost: 122.08, pickup: { date: 'Sat, Dec 19, 2026', time: '07:30 PM' } });
  expect(retries).toEqual([first]);
});

it('books an edited form only on another tap if the earlier request was booked without a response', async () => {
  const { chooseDrop, choosePickup, createOrder, isBooked, page, press, type } = await open();
  await choosePickup();
  await chooseDrop();
  await press('ion-footer ion-button');
  await type('ion-textarea', 'Fragile');
  await press('ion-footer ion-button'); // still offline
  expect(createOrder).toHaveBeenCalledTimes(1);

  isBooked.mockResolvedValue(true);
  await press('ion-footer ion-button');
  expect(isBooked).toHaveBeenLastCalledWith(createOrder.mock.calls[0]![0]);
  expect(createOrder).toHaveBeenCalledTimes(1);
  expect(page.querySelector('app-pick-drop-history')).not.toBeNull();

  await press('.switch');
  await press('ion-footer ion-button');
  expect(createOrder).toHaveBeenCalledTimes(2);
  expect(createOrder.mock.lastCall![0].packageDetails).toBe('Fragile');
});

it('offers no booking in a shop that cannot find addresses', async () => {
  const connections = { load: async () => {}, hasGeocoder: () => false };
  const { find, page } = await open([{ provide: ShopConnections, useValue: connections }]);
  expect(find('app-empty-state').textContent).toContain('not_available');
  expect(page.querySelector('ion-item')).toBeNull();
});
