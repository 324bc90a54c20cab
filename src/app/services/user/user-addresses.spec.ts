import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';
import { LocalStore } from '#app/platform/storage/local-store';
import { loseNextResponse, TestApp } from '../testing/test-app.ts';
import { UserAddresses } from './user-addresses.ts';

const bo = '+911000000007';
let backend: BackendProcess;
let app: TestApp;
let uid: string;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(async () => {
  app = TestApp.start(backend);
  uid = await app.signIn(bo);
  for (const address of await listAddresses())
    await app.request('user:deleteAddressSuccess', 'user:deleteAddress', address);
});

const listAddresses = () => app.documents.list(`users/${uid}/addresses`, newestFirst('createdAt'));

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
  await app.request('user:newAddressSaved', 'user:saveNewAddress', address(name, isDefault), type);
  return (await listAddresses()).find(saved => saved.name === name)!;
}

/** Lists the addresses newest first, defaults starred, then the user document's copy and the addresses of the checkout. */
async function summarize(): Promise<string> {
  const store = TestBed.inject(LocalStore);
  const names = (await listAddresses()).map(({ name, defaultAddress }) => name + (defaultAddress ? '*' : ''));
  const user = await app.documents.read(`users/${uid}`);
  const copies = [
    user?.defaultAddress,
    (await TestBed.inject(UserAddresses).getCheckoutAddresses())?.address,
    await store.get('userBillingAddress'),
  ];
  return [names.join(' '), ...copies.map(copy => copy?.name ?? '-')].join(' | ');
}

it('maintains one default delivery address and its copies', async () => {
  const home = await save('home');
  expect(await summarize()).toBe('home* | home | home | -');
  await save('work', false);
  expect(await summarize()).toBe('work home* | home | home | -');
  const shopAddress = await save('shop', true, 'billing');
  expect(await summarize()).toBe('shop work home* | home | home | shop');
  const friend = await save('friend');
  expect(await summarize()).toBe('friend* shop work home | friend | friend | shop');

  await edit({ ...home, defaultAddress: true });
  expect(await summarize()).toBe('home* friend shop work | home | home | shop');
  await remove(friend);
  await remove(shopAddress);
  expect(await summarize()).toBe('home* work | home | home | -');
  await remove({ ...home, defaultAddress: true });
  expect(await summarize()).toBe('work* | work | work | -');
  const [work] = await listAddresses();
  await remove(work!);
  expect(await summarize()).toBe(' | - | - | -');
});

it('stores an address once if the first response was lost', async () => {
  loseNextResponse(app, `users/${uid}/addresses`);
  await app.request('requestFailed', 'user:saveNewAddress', address('home'), undefined);
  await save('home');
  expect(await summarize()).toBe('home* | home | home | -');
  await save('home', false);
  expect(await summarize()).toBe('home home* | home | home | -');
});

it('updates the copies when an address is edited', async () => {
  const home = await save('home');
  await edit({ ...home, name: 'new home', defaultAddress: false });
  expect(await summarize()).toBe('new home | new home | new home | -');
});

it('keeps an address that was deleted on another device while it was edited here', async () => {
  const home = await save('home');
  await save('work');
  await app.documents.delete(`users/${uid}/addresses/${home.id}`);
  await edit({ ...home, name: 'new home', defaultAddress: false });
  expect(await summarize()).toBe('new home work* | work | work | -');
});

it('delivers to an address that was edited during the checkout, without making it the default', async () => {
  await save('home');
  const work = await save('work', false);
  await edit({ ...work, name: 'new work' }, 'shipping');
  expect(await summarize()).toBe('new work home* | home | new work | -');
});

it('removes the copies of a deleted address that was no longer marked as the default', async () => {
  const home = await save('home');
  await save('work', false);
  await edit({ ...home, defaultAddress: false });
  await remove({ ...home, defaultAddress: false });
  expect(await summarize()).toBe('work* | work | work | -');
});

it('gives the checkout the addresses as they were changed on another device', async () => {
  await save('home');
  const work = await save('work', false, 'shipping');
  const shop = await save('shop', false, 'billing');
  const addresses = TestBed.inject(UserAddresses);
  expect(await addresses.refreshCheckout()).toBe(false);

  const path = `users/${uid}/addresses/${work.id}` as const;
  await app.documents.update(path, { name: 'new work', createdAt: new Date(clock++) });
  expect(await addresses.refreshCheckout()).toBe(true);
  expect(await summarize()).toBe('new work shop home* | home | new work | shop');

  await app.documents.delete(path);
  expect(await addresses.refreshCheckout()).toBe(true);
  expect(await summarize()).toBe('shop home* | home | home | shop');

  await app.documents.delete(`users/${uid}/addresses/${shop.id}`);
  await addresses.refreshCheckout();
  const home = { name: 'home' };
  expect(await addresses.getCheckoutAddresses()).toMatchObject({ address: home, billingAddress: home });
});

const edit = (changed: WithId<Address>, type?: string) =>
  app.request(
    'user:addressEditSuccess',
    'user:editSavedAddress',
    { ...changed, createdAt: new Date(clock++) },
    type,
  );
const remove = (saved: WithId<Address>) =>
  app.request('user:deleteAddressSuccess', 'user:deleteAddress', saved);
