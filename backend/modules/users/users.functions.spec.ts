import { expect, it } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import type { User } from '#domain/user/user';
import { startTestServer } from '#backend/testing/start-test-server';

const server = await startTestServer();
const { store } = server.backend;
const merge = (path: string, data: object) => store.transaction(tx => tx.merge(path as AnyPath, data));

const guest = await server.connect();
const { client: ashaClient, user: asha } = await server.signIn('+919000000001');
const { user: dev } = await server.signIn('+919000000002');
await merge(`users/${asha.uid}`, { phoneNo: '+919000000001', loginMode: 'otp' });

const call = <Result = unknown>(name: string, argument?: unknown, client = ashaClient) =>
  client.request<Result>({ do: 'call', name, argument });

const checkByPhone = 'users-checkUserExistenceByPhone';

it.each<[what: string, phoneNo: string, users: Partial<User>[], expected: object]>([
  ['no user', '+919000000010', [], { isExist: false }],
  ['a user with a verified number', '+919000000001', [], { isExist: true, mode: 'otp' }],
  [
    'the verified user, even if another user claims the number',
    '+919000000001',
    [{ loginMode: 'google' }],
    { isExist: true, mode: 'otp' },
  ],
  [
    'staff created by the admin CLI',
    '+919000000011',
    [{ loginMode: 'otp', role: 'admin' }],
    { isExist: true, mode: 'otp' },
  ],
])('finds %s by phone number', async (_, phoneNo, users, expected) => {
  for (const [index, user] of users.entries()) await merge(`users/${phoneNo}-${index}`, { ...user, phoneNo });
  expect(await call(checkByPhone, phoneNo, guest)).toEqual(expected);
});

it('returns the sign-in mode for an unverified number, unless two users claim it', async () => {
  const phoneNo = '+919000000012';
  const addUser = async (uid: string, signInMethod: string) => {
    await merge(`accounts/${uid}`, { displayName: '' });
    await merge(`signInWays/${signInMethod}`, { uid });
    await merge(`users/${uid}`, { phoneNo, loginMode: 'google' });
    return call(checkByPhone, phoneNo, guest);
  };
  expect(await addUser('u1', 'phone:+919000000013')).toEqual({ isExist: false });
  expect(await addUser('u2', 'google:u2')).toEqual({ isExist: true, mode: 'google' });
  expect(await addUser('u3', 'apple:u3')).toEqual({ isExist: false });
});

it('rate-limits phone number lookups', async () => {
  const liveServer = await startTestServer({ sms: { url: 'http://localhost:9', body: '' } });
  const client = await liveServer.connect();
  const attempts = Array.from({ length: 105 }, (_, number) =>
    call(checkByPhone, `+919000000${100 + number}`, client),
  );
  const outcomes = await Promise.allSettled(attempts);
  expect(outcomes.filter(({ status }) => status === 'fulfilled')).toHaveLength(100);
});

it('generates one referral link per user, only for the caller', async () => {
  const name = 'users-generateReferralLinkForSingleUser';
  const expected = { status: true, referralLink: `/invite/${asha.uid}/` };
  expect(await call(name, asha.uid)).toEqual(expected);
  expect(await call(name, asha.uid)).toEqual(expected);
  expect(await store.read(`users/${asha.uid}`)).toMatchObject({ referralLink: expected.referralLink });
  await expect(call(name, dev.uid)).rejects.toMatchObject({ code: 'denied' });
});
