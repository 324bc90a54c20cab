import { TestBed } from '@angular/core/testing';
import { openScreen } from '#app/pages/testing/open-screen';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { ShopConnections } from '#app/services/shared/shop-connections';
import PickDropMapPage from './pick-drop-map.page.ts';

const latLng = { lat: 9.96, lng: 76.24 };
const found = { status: 'OK', results: [{ geometry: { location: latLng } }] };
const SHOW_ON_MAP = '.fields ion-button';
const DONE = 'ion-footer ion-button';

async function openWithAddress(
  inputs: Record<string, string>,
  response: object | undefined,
  { hasMap = true } = {},
) {
  const delivery = { getLatLngFromAddress: async () => response };
  const screen = await openScreen(PickDropMapPage, {
    inputs,
    providers: [
      { provide: DeliveryService, useValue: delivery },
      { provide: ShopConnections, useValue: { load: async () => {}, hasMap: () => hasMap } },
    ],
  });
  const dismiss = vi.fn();
  vi.spyOn(screen.page, 'closest').mockReturnValue({ dismiss } as never);
  const openModal = vi.spyOn(TestBed.inject(ModalPages), 'open').mockResolvedValue({ state: 'Goa' });
  await screen.type('ion-textarea', '12, Rose Street');
  await screen.type('ion-input:nth-of-type(1)', 'Kochi');
  await screen.press('app-select-button button');
  const next = hasMap ? SHOW_ON_MAP : DONE;
  expect(screen.find<HTMLIonButtonElement>(next).disabled).toBe(true);
  await screen.type('ion-input:nth-of-type(2)', '082001');
  if (hasMap) await screen.press(next);
  return { ...screen, dismiss, openModal };
}

it('keeps a drop address in the pickup state, and returns the whole address without a time', async () => {
  const screen = await openWithAddress({ choice: 'drop', pickupState: 'Kerala' }, found);
  expect(screen.notified).toHaveBeenCalledWith('state_and_city_same');
  expect(screen.openModal).not.toHaveBeenCalled();
  await screen.press(DONE);
  const address = expect.objectContaining({ address: '12, Rose Street, Kochi, Kerala 082001' }) as object;
  expect(screen.dismiss).toHaveBeenCalledWith(expect.objectContaining({ address, latLng }));
});

it('stays open until a pickup has a time', async () => {
  const screen = await openWithAddress({ choice: 'pickup' }, found);
  await screen.press(DONE);
  expect(screen.find('app-field-error.shown').textContent).toBe('please_select_pickup_time');
  expect(screen.dismiss).not.toHaveBeenCalled();
});

it('says that an address is too long, instead of cutting off its end', async () => {
  const screen = await openWithAddress({ choice: 'drop' }, found);
  expect(screen.find('ion-textarea').hasAttribute('maxlength')).toBe(false);
  for (const button of [SHOW_ON_MAP, DONE]) {
    await screen.type('ion-textarea', 'x'.repeat(301));
    await screen.press(button);
    expect(screen.find('ion-textarea + app-field-error').textContent).toBe('ADMIN_KIT.max_length');
    await screen.type('ion-textarea', 'x'.repeat(300));
    expect(screen.find('app-field-error.shown')).toBeNull();
  }
  expect(screen.dismiss).not.toHaveBeenCalled();
});

it.each([
  ['is unknown', { status: 'ZERO_RESULTS', results: [] }],
  ['cannot be looked up', undefined],
])('offers no way on if the address %s', async (_, response) => {
  const screen = await openWithAddress({ choice: 'pickup' }, response);
  expect(screen.find('app-field-error.shown').textContent).toBe('please_try_again_later');
  expect(screen.find(DONE)).toBeNull();
});

it('asks for no state in a shop that lists none', async () => {
  const screen = await openScreen(PickDropMapPage);
  await screen.emit('admin-settings:publishStatesData', []);
  expect(screen.find('app-select-button')).toBeNull();
  await screen.type('ion-textarea', 'Marienplatz 1');
  await screen.type('ion-input:nth-of-type(1)', 'München');
  expect(screen.find<HTMLIonButtonElement>(SHOW_ON_MAP).disabled).toBe(true);
  await screen.type('ion-input:nth-of-type(2)', '80331');
  expect(screen.find<HTMLIonButtonElement>(SHOW_ON_MAP).disabled).toBe(false);
});

it.each([
  ['found', found, 1],
  ['not found', undefined, 0],
])('looks for the address when the form is done in a shop without a map: %s', async (_, response, closed) => {
  const drop = { choice: 'drop', pickupState: 'Kerala' };
  const screen = await openWithAddress(drop, response, { hasMap: false });
  expect(screen.find(SHOW_ON_MAP)).toBeNull();
  await screen.press(DONE);
  expect(screen.dismiss).toHaveBeenCalledTimes(closed);
  expect(screen.page.querySelectorAll('app-field-error.shown')).toHaveLength(1 - closed);
});
