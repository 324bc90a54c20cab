import { BackendProcess } from '#testing/backend-process';
import { newUser } from '#domain/user/new-user';
import { TestApp } from '../testing/test-app.ts';
import type { UserEntry } from './user-lists.topics.ts';

/** With the three demo customers, who are more recently active, they fill one page and a part of the next. */
const EXTRA_CUSTOMERS = 20;
let backend: BackendProcess;

const idsOf = (users: UserEntry[]) => users.map(({ id }) => id);

beforeAll(async () => {
  backend = await BackendProcess.open();
  for (let index = 0; index < EXTRA_CUSTOMERS; index++) {
    const details = { name: `Zoe ${index}`, email: '', phoneNo: `+9198000000${index + 10}` };
    await backend.put(
      `users/zoe-${index}`,
      newUser({ ...details, loginMode: 'otp' }, new Date(2020, 0, 30 - index)),
    );
  }
});
afterAll(() => backend.close());

it('pages each role on its own, the most recently active first', async () => {
  const app = TestApp.start(backend);
  await app.signIn('+911000000001');
  const [firstPage] = await app.request('user:publishUsersForAdminUsers', 'user:getUsersForAdminUsers');
  expect(firstPage).toHaveLength(20);
  const [agents] = await app.request('user:publishAgentsForAdminUsers', 'user:getAgentsForAdminUsers');
  expect(agents.every(({ data }) => data.role === 'deliveryAgent')).toBe(true);

  const [all] = await app.request('user:publishUsersForAdminUsers', 'user:loadMoreUsersForAdminUsers');
  expect(idsOf(all).slice(0, 20)).toEqual(idsOf(firstPage));
  expect(idsOf(all).slice(-2)).toEqual(['zoe-18', 'zoe-19']);
  await app.request('user:usersForAdminProductsLimitReached', 'user:loadMoreUsersForAdminUsers');
});

it('finds users by the start of their name, or of their number with or without the country code', async () => {
  const app = TestApp.start(backend);
  await app.signIn('+911000000001');
  const cases: [text: string, ids: string[]][] = [
    ['ZOE 19', ['zoe-19']],
    ['98000 00029', ['zoe-19']],
    ['+919800000029', ['zoe-19']],
    ['Meera', []], // an administrator
  ];
  for (const [text, ids] of cases) {
    const [users] = await app.request('user:publishFoundUsers', 'user:searchUsers', 'user', text, 20);
    expect(idsOf(users), text).toEqual(ids);
  }
});
