import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import type { Listed } from '#domain/cloud/values';
import { builtInEnvironment } from '#domain/config/environment';
import type { Address } from '#domain/user/address';
import { Bus } from '../../../bus/bus.ts';
import { ConfigService } from '../../../platform/config/config.service.ts';
import { LabelService } from '../../../platform/labels/label.service.ts';
import { ModalPages } from '../../../platform/navigation/modal-pages.ts';
import { SharedService } from '../../../services/shared/shared.service.ts';
import { UserService } from '../../../services/user/user.service.ts';
import type { AddressJourney } from './address-journey.ts';
import NewAddressPage from './new-address.page.ts';

/** Texts stand for themselves. */
const texts = new Proxy({}, { get: (_, key) => key });

const home: Listed<Address> = {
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

/** `picked` is what the pickers give back. */
async function open(journey: AddressJourney, picked?: unknown) {
  TestBed.configureTestingModule({
    providers: [
      { provide: ConfigService, useValue: { environment: builtInEnvironment } },
      { provide: LabelService, useValue: { labels: { NEW_ADDRESS: texts, SHARED: texts } } },
      { provide: ModalPages, useValue: { ask: async () => picked } },
      { provide: UserService, useValue: { getPhoneNo: () => '+911000000005' } },
    ],
  });
  vi.spyOn(TestBed.inject(Router), 'currentNavigation').mockReturnValue({
    extras: { state: journey },
  } as never);
  const shared = TestBed.inject(SharedService);
  const told = vi.spyOn(shared, 'presentAlert').mockResolvedValue();
  vi.spyOn(shared, 'presentLoading').mockResolvedValue();
  const bus = TestBed.inject(Bus);
  const saved: Address[] = [];
  bus.on('user:editSavedAddress', address => saved.push(address));

  const fixture = TestBed.createComponent(NewAddressPage);
  fixture.componentInstance.ionViewWillEnter();
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  const find = <E extends HTMLElement>(selector: string) => page.querySelector<E>(selector)!;
  return {
    bus,
    saved,
    told,
    settled: () => fixture.whenStable(),
    async tap(selector: string) {
      find(selector).click();
      await new Promise(resolve => setTimeout(resolve));
      await fixture.whenStable();
    },
    async type(selector: string, value: string) {
      const field = find<HTMLIonInputElement>(selector);
      field.value = value;
      field.dispatchEvent(new CustomEvent('ionInput', { detail: { value } }));
      await fixture.whenStable();
    },
  };
}

const mapButton = 'ion-content > ion-button';
const saveButton = 'ion-footer ion-button';

it.each([
  { typed: 'ion-input', picked: undefined, keeps: true, what: 'another name' },
  { typed: 'ion-textarea', picked: undefined, keeps: false, what: 'another text' },
  { typed: undefined, picked: '40, Rose Street', keeps: false, what: 'another place on the map' },
  { typed: undefined, picked: home.address, keeps: true, what: 'the same place on the map' },
  { typed: undefined, picked: undefined, keeps: true, what: 'a map that was closed again' },
])('an address with $what keeps its position: $keeps', async ({ typed, picked, keeps }) => {
  const editor = await open({ addressData: home }, picked);
  if (typed) await editor.type(typed, 'Something else');
  else await editor.tap(mapButton);
  await editor.tap(saveButton);
  const position = keeps ? { lat: home.lat, lng: home.lng } : { lat: null, lng: null };
  expect(editor.saved).toEqual([expect.objectContaining({ id: 'home', ...position })]);
});

it('is saved once, however often one taps, and again only after a failure that was told', async () => {
  const editor = await open({ addressData: home });
  await editor.tap(saveButton);
  await editor.tap(saveButton);
  expect(editor.saved).toHaveLength(1);

  editor.bus.publish('requestFailed', 'user:editSavedAddress');
  await editor.settled();
  expect(editor.told).toHaveBeenCalledWith('some_issue_msg');
  await editor.tap(saveButton);
  expect(editor.saved).toHaveLength(2);
});
