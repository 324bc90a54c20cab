import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { BackendProcess } from '#testing/backend-process';
import type { User } from '#domain/user/user';
import { Bus } from '#app/bus/bus';
import { showLabelParameters } from '#app/platform/labels/testing/show-label-parameters';
import { LocalStore } from '#app/platform/storage/local-store';
import { TestApp } from '../testing/test-app.ts';
import { CurrentUser } from './current-user.ts';
import { UserService } from './user.service.ts';
import type { AssignedRole } from './user.topics.ts';

showLabelParameters();

const bo = '+911000000007';
const onePixel = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
let backend: BackendProcess;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

it('saves profile changes and updates every copy of the name', async () => {
  const app = TestApp.start(backend);
  const uid = await app.signIn(bo);
  const changes = ['Bo Diaz', 'bo@example.com', '2001-02-03', 'user'] as const;
  await app.request('user:updateUserDetailsSuccess', 'user:updateUserDetails', ...changes);
  const [user] = await app.request('user:publishUserInfo', 'user:getUserInfo');
  expect(user).toMatchObject({ name: 'Bo Diaz', lowercaseName: 'bo diaz', birthday: '2001-02-03' });
  expect(await app.documents.read(`chats/${uid}`)).toMatchObject({ name: 'Bo Diaz' });
  expect(await TestBed.inject(LocalStore).get('userName')).toBe('Bo Diaz');
  const users = TestBed.inject(UserService);
  expect([users.getUserName(), users.getUserEmail()]).toEqual(['Bo Diaz', 'bo@example.com']);
});

it('keeps the record of the signed-in user current until they sign out', async () => {
  const app = TestApp.start(backend);
  const uid = await app.signIn(bo);
  const { record } = TestBed.inject(CurrentUser);
  await vi.waitFor(() => expect(record()).toMatchObject({ id: uid }));
  await backend.change(`users/${uid}`, { subRole: 'reseller' });
  await vi.waitFor(() => expect(record()).toMatchObject({ subRole: 'reseller' }));
  await app.request('auth:logoutSuccess', 'auth:logout');
  expect(record()).toBeUndefined();
});

it('stores the language of the app with the user, when it starts and when it changes', async () => {
  const app = TestApp.start(backend);
  TestBed.inject(TranslateService).use('de');
  const uid = await app.signIn(bo);
  const expectLanguage = (language: string) =>
    vi.waitFor(async () => expect(await app.documents.read(`users/${uid}`)).toMatchObject({ language }));
  await expectLanguage('de');
  TestBed.inject(Bus).publish('user:saveLanguage', 'hi');
  await expectLanguage('hi');
});

it('uploads and deletes a profile image, and reports an invalid one', async () => {
  const app = TestApp.start(backend);
  await app.signIn(bo);
  const [url] = await app.request('user:uploadProdilePicSuccess', 'user:addUserImage', onePixel);
  const users = TestBed.inject(UserService);
  expect(await users.getUserDetails()).toMatchObject({ dP: url });
  await app.request('user:uploadProdilePicFailure', 'user:addUserImage', 'data:text/plain;base64,SGk=');

  expect(await users.deleteProfilePic()).toBe(true);
  expect(await users.getUserDetails()).toMatchObject({ dP: 'assets/img/user-pic.gif' });
  expect(await TestBed.inject(LocalStore).get('userPic')).toBe('assets/img/user-pic.gif');
});

it.each<[role: AssignedRole, stored: User['role']]>([
  ['delivery agent', 'deliveryAgent'],
  ['admin', 'admin'],
  ['user', 'user'],
])('lets an admin change a role to "%s" and refreshes the user lists', async (role, stored) => {
  TestApp.start(backend);
  const app = await TestApp.startAsAdmin(backend);
  const lists = Promise.all([
    app.next('user:getUsersForAdminUsers'),
    app.next('user:getAgentsForAdminUsers'),
    app.next('user:getAdminsForAdminUsers'),
  ]);
  const response = await app.request('user:changeRoleSuccess', 'user:changeRole', role, 'demo-shopper-2');
  expect(response).toEqual([role]);
  expect(await app.documents.read('users/demo-shopper-2')).toMatchObject({ role: stored });
  await lists;
});

it('lets an admin make a customer a retailer, and confirms it by name', async () => {
  TestApp.start(backend);
  const app = await TestApp.startAsAdmin(backend);
  const change = ['retailer', 'demo-shopper-2', 'Lakshmi'] as const;
  const [message] = await app.request('user:changeSubRoleSuccess', 'user:changeSubRole', ...change);
  expect(message).toBe('USER_SERVICE.made_as_retailer Lakshmi');
  expect(await app.documents.read('users/demo-shopper-2')).toMatchObject({ subRole: 'retailer' });
});
