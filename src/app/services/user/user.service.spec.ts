import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import type { User } from '#domain/user/user';
import { LocalStore } from '#app/platform/storage/local-store';
import { TestApp } from '../testing/test-app.ts';
import { UserService } from './user.service.ts';

const bo = '+911000000007';
const onePixel = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
let shop: BackendProcess;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(() => localStorage.clear());

it('keeps what people change of themselves, wherever their name stands', async () => {
  const phone = TestApp.start(shop);
  const uid = await phone.signIn(bo);
  const changes = ['Bo Diaz', 'bo@example.com', '2001-02-03', 'user'] as const;
  await phone.ask('user:updateUserDetailsSuccess', 'user:updateUserDetails', ...changes);
  const [user] = await phone.ask('user:publishUserInfo', 'user:getUserInfo');
  expect(user).toMatchObject({ name: 'Bo Diaz', lowercaseName: 'bo diaz', birthday: '2001-02-03' });
  expect(await phone.documents.read(`chats/${uid}`)).toMatchObject({ name: 'Bo Diaz' });
  expect(await TestBed.inject(LocalStore).get('userName')).toBe('Bo Diaz');
  const users = TestBed.inject(UserService);
  expect([users.getUserName(), users.getUserEmail()]).toEqual(['Bo Diaz', 'bo@example.com']);
});

it('shows a new picture once it is kept, and says when it is none', async () => {
  const phone = TestApp.start(shop);
  await phone.signIn(bo);
  const [url] = await phone.ask('user:uploadProdilePicSuccess', 'user:addUserImage', onePixel);
  const users = TestBed.inject(UserService);
  expect(await users.getUserDetails()).toMatchObject({ dP: url });
  await phone.ask('user:uploadProdilePicFailure', 'user:addUserImage', 'data:text/plain;base64,SGk=');

  expect(await users.deleteProfilePic()).toBe(true);
  expect(await users.getUserDetails()).toMatchObject({ dP: 'assets/img/user-pic.gif' });
});

it.each<[role: string, stored: User['role']]>([
  ['delivery agent', 'deliveryAgent'],
  ['admin', 'admin'],
  ['user', 'user'],
])('an administrator makes somebody "%s", and the lists follow', async (role, stored) => {
  TestApp.start(shop);
  const phone = await TestApp.ofAdministrator(shop);
  const lists = Promise.all([
    phone.next('user:getUsersForAdminUsers'),
    phone.next('user:getAgentsForAdminUsers'),
    phone.next('user:getAdminsForAdminUsers'),
  ]);
  const answer = await phone.ask('user:changeRoleSuccess', 'user:changeRole', role, 'demo-shopper-2');
  expect(answer).toEqual([role]);
  expect(await phone.documents.read('users/demo-shopper-2')).toMatchObject({ role: stored });
  await lists;
});

it('an administrator makes a retailer of a shopper, and is told so by name', async () => {
  TestApp.start(shop);
  const phone = await TestApp.ofAdministrator(shop);
  const change = ['retailer', 'demo-shopper-2', 'Lakshmi'] as const;
  const [message] = await phone.ask('user:changeSubRoleSuccess', 'user:changeSubRole', ...change);
  expect(message).toBe('Lakshmi USER_SERVICE.made_as_retailer');
  expect(await phone.documents.read('users/demo-shopper-2')).toMatchObject({ subRole: 'retailer' });
});
