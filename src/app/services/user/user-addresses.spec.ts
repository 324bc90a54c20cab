import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';
import type { User } from '#domain/user/user';
import { LocalStore } from '#app/platform/storage/local-store';
import { TestApp } from '../testing/test-app.ts';

const bo = '+911000000007';
let shop: BackendProcess;
let phone: TestApp;
let uid: string;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(async () => {
  localStorage.clear();
  phone = TestApp.start(shop);
  uid = await phone.signIn(bo);
  for (const address of await book())
    await phone.ask('user:deleteAddressSuccess', 'user:deleteAddress', address);
});

const book = () => phone.documents.list<Address>(`users/${uid}/addresses`, newestFirst('createdAt'));

let clock = Date.now();
const address = (name: string, defaultAddress = true): Address => ({
  name,
  address: '12 Princess Street',
  city: 'Kochi',
  state: 'Kerala',
  stateCode: 'KL',
  pincode: '682001',
  phoneNo: bo,
  createdAt: new Date(clock++),
  defaultAddress,
  lat: null,
  lng: null,
});

async function save(name: string, isDefault?: boolean, type?: string): Promise<WithId<Address>> {
  await phone.ask('user:newAddressSaved', 'user:saveNewAddress', address(name, isDefault), type);
  return (await book()).find(saved => saved.name === name)!;
}

/** Newest first, the default with a star; then the copies in the person's record and on the phone. */
async function standing(): Promise<string> {
  const store = TestBed.inject(LocalStore);
  const names = (await book()).map(({ name, defaultAddress }) => name + (defaultAddress ? '*' : ''));
  const user = await phone.documents.read<User>(`users/${uid}`);
  const copies = [
    user?.defaultAddress,
    await store.get('userDefaultAddress'),
    await store.get('userBillingAddress'),
  ];
  return [names.join(' '), ...copies.map(copy => copy?.name ?? '-')].join(' | ');
}

it('keeps one default for deliveries, with its copies', async () => {
  const home = await save('home');
  expect(await standing()).toBe('home* | home | home | -');
  await save('work', false);
  expect(await standing()).toBe('work home* | home | home | -');
  const shopAddress = await save('shop', true, 'billing');
  expect(await standing()).toBe('shop* work home* | home | home | shop');
  const friend = await save('friend');
  expect(await standing()).toBe('friend* shop work home | friend | friend | shop');

  await edit({ ...home, defaultAddress: true });
  expect(await standing()).toBe('home* friend shop work | home | home | shop');
  await remove(friend);
  await remove(shopAddress);
  expect(await standing()).toBe('home* work | home | home | shop');
  await remove({ ...home, defaultAddress: true });
  expect(await standing()).toBe('work* | work | work | shop');
  const [work] = await book();
  await remove(work!);
  expect(await standing()).toBe(' | - | - | shop');
});

it('lets no parcel go to the old text of an address', async () => {
  const home = await save('home');
  await edit({ ...home, name: 'new home', defaultAddress: false });
  expect(await standing()).toBe('new home | new home | new home | -');
});

const edit = (changed: WithId<Address>) =>
  phone.ask(
    'user:addressEditSuccess',
    'user:editSavedAddress',
    { ...changed, createdAt: new Date(clock++) },
    undefined,
  );
const remove = (gone: WithId<Address>) => phone.ask('user:deleteAddressSuccess', 'user:deleteAddress', gone);
