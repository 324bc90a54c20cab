import { TestBed } from '@angular/core/testing';
import { newUser } from '#domain/user/new-user';
import type { Address } from '#domain/user/address';
import { LocalStore } from '#app/platform/storage/local-store';
import { rememberChosenAddress } from './chosen-address.ts';
import { UserCache } from './user-cache.ts';

const [home, office] = [{ id: 'home' }, { id: 'office' }] as Address[];
const user = newUser({ name: 'Asha', email: '', phoneNo: '+911000000005', loginMode: 'otp' }, new Date());

it.each([
  ['keeps the address that was picked before a reload', () => rememberChosenAddress(office!), office],
  ['starts with the default address otherwise', () => sessionStorage.clear(), home],
])('%s', async (_, prepare, expected) => {
  const store = TestBed.inject(LocalStore);
  await store.set('userDefaultAddress', office!);
  prepare();
  await TestBed.inject(UserCache).save({ ...user, defaultAddress: home! });
  expect(await store.get('userDefaultAddress')).toEqual(expected);
});
