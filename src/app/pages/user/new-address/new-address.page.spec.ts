import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { UserService } from '#app/services/user/user.service';
import { openScreen } from '../../testing/open-screen.ts';
import NewAddressPage from './new-address.page.ts';

const home: WithId<Address> = {
  id: 'home',
  name: 'Asha Menon',
  address: '12, Princess Street',
  city: 'Kochi',
  state: 'Kerala',
  stateCode: 'KL',
  pincode: '682001',
  phoneNo: '+911000000005',
  createdAt: new Date('2026-01-01'),
  defaultAddress: true,
  lat: 9.98,
  lng: 76.25,
};

/** `picked` is the result of the map modal. */
async function open(picked?: string) {
  const editor = await openScreen(NewAddressPage, {
    state: { addressData: home },
    providers: [
      { provide: ModalPages, useValue: { open: async () => picked } },
      { provide: ShopConnections, useValue: { load: async () => {}, hasAddressMap: () => true } },
      { provide: UserService, useValue: { getPhoneNo: () => home.phoneNo } },
    ],
  });
  editor.published.mockClear(); // the request for the list of states
  return editor;
}

const mapButton = 'ion-content > ion-button';
const saveButton = 'ion-footer ion-button';

it.each([
  { typed: 'ion-input', picked: undefined, keeps: true, what: 'another name' },
  { typed: 'ion-textarea', picked: undefined, keeps: false, what: 'another text' },
  { typed: 'ion-input[autocomplete=address-level2]', picked: undefined, keeps: false, what: 'another city' },
  { typed: undefined, picked: '40, Rose Street', keeps: false, what: 'another place on the map' },
  { typed: undefined, picked: home.address, keeps: true, what: 'the same place on the map' },
  { typed: undefined, picked: undefined, keeps: true, what: 'a map that was closed again' },
])('an address with $what keeps its position: $keeps', async ({ typed, picked, keeps }) => {
  const editor = await open(picked);
  if (typed) await editor.type(typed, 'Something else');
  else await editor.press(mapButton);
  await editor.press(saveButton);
  const position = keeps ? { lat: home.lat, lng: home.lng } : { lat: null, lng: null };
  const saved = expect.objectContaining({ id: 'home', ...position });
  expect(editor.published).toHaveBeenCalledExactlyOnceWith('user:editSavedAddress', saved, undefined);
});

it('ignores repeated taps on Save, and allows a retry after a failure', async () => {
  const editor = await open();
  let reject!: (error: Error) => void;
  editor.answer('user:editSavedAddress', () => new Promise((_, fail) => (reject = fail)));
  await editor.press(saveButton);
  await editor.press(saveButton);
  expect(editor.published).toHaveBeenCalledTimes(1);

  reject(new ApiError('unavailable'));
  await editor.settled();
  expect(editor.notified).toHaveBeenCalledWith('some_issue_msg');
  await editor.press(saveButton);
  expect(editor.published).toHaveBeenCalledTimes(2);
});

it('saves no address without its state if the list of states could not be read', async () => {
  const editor = await openScreen(NewAddressPage, { state: { addressData: { ...home, state: '' } } });
  await editor.emit('requestFailed', 'admin-settings:getStatesData');
  editor.published.mockClear();
  await editor.press(saveButton);
  expect(editor.published).not.toHaveBeenCalled();
  expect(editor.page.textContent).toContain('please_enter_state');
});

it("prefills a new address with the user's number once it has loaded", async () => {
  let phoneNo = '';
  const { page, emit } = await openScreen(NewAddressPage, {
    providers: [{ provide: UserService, useValue: { getPhoneNo: () => phoneNo } }],
  });
  phoneNo = home.phoneNo;
  await emit('auth:roleOnAuthState', 'user');
  const field = page.querySelector<HTMLIonInputElement>('ion-input[type=tel]')!;
  await vi.waitFor(() => expect(field.value).toBe(home.phoneNo));
});
