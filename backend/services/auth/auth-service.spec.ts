import { expect, it, onTestFinished, vi } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import {
  ACCOUNT_DISABLED_MESSAGE,
  type Provider,
  type ProviderResult,
  type ErrorCode,
  type SignedIn,
} from '#domain/cloud/protocol';
import { runCommand } from '#backend/cli/command';
import { loadConfig } from '#backend/config';
import { createContext } from '#backend/context';
import { startTestServer } from '#backend/testing/start-test-server';
import { lastCode, lastText } from '#backend/testing/sign-in';
import { TestClient } from '#backend/testing/test-client';
import { buildLanguageCatalog } from '#backend/modules/settings/language-catalog';
import type { ClientSession } from './client-session.ts';

const server = await startTestServer();
const { store } = server.backend;
const put = (path: string, data: object) => store.transaction(tx => tx.merge(path as AnyPath, data));

let lastNumber = 9_000_000_000;
const newNumber = () => `+91${++lastNumber}`;

/** Advances the fake clock. It is never reset, because the server's clock must not go backwards. */
const advanceClock = (minutes: number) =>
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 });

/** The device keeps the token that it got at the sign-in. */
const resumed = (user: SignedIn): SignedIn => ({ ...user, device: undefined });

it('maps a phone number to the same account and resumes each session until it signs out', async () => {
  const number = newNumber();
  const { client, user } = await server.signIn(number);
  const other = await server.signIn(number);
  expect(other.user.uid).toBe(user.uid);
  expect((await server.signIn(newNumber())).user.uid).not.toBe(user.uid);

  const afterRestart = await server.connect();
  expect(await afterRestart.request({ do: 'resume', session: user.session })).toEqual(resumed(user));
  await client.request({ do: 'signOut' });
  expect(await (await server.connect()).request({ do: 'resume', session: user.session })).toBeNull();
  expect(await afterRestart.request({ do: 'resume', session: other.user.session })).toEqual(
    resumed(other.user),
  );
});

it.each<
  [title: string, wrongAttempts: number, waitMinutes: number, uses: number, outcome: 'signed-in' | ErrorCode]
>([
  ['accepts a valid code', 0, 9, 1, 'signed-in'],
  ['accepts the code after four wrong attempts', 4, 0, 1, 'signed-in'],
  ['rejects the correct code after five wrong attempts', 5, 0, 1, 'too-many'],
  ['accepts an immediate retry of a code whose response was lost', 0, 0, 2, 'signed-in'],
  ['rejects a used code after the grace period', 0, 2, 2, 'invalid'],
  ['rejects a code after ten minutes', 0, 11, 1, 'invalid'],
])('%s', async (_, wrongAttempts, waitMinutes, uses, outcome) => {
  const phoneNo = newNumber();
  const client = await server.connect();
  const { verificationId } = await client.request<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  const code = await lastCode(server.baseUrl, phoneNo);
  const wrong = code === '000000' ? '000001' : '000000';
  const enter = (code: string) => client.request({ do: 'signInWithCode', verificationId, code });

  for (let attempt = 0; attempt < wrongAttempts; attempt++)
    await expect(enter(wrong)).rejects.toMatchObject({ code: 'invalid' });
  for (let use = 1; use < uses; use++) await enter(code);
  advanceClock(waitMinutes);
  if (outcome === 'signed-in') expect(await enter(code)).toMatchObject({ uid: expect.any(String) });
  else await expect(enter(code)).rejects.toMatchObject({ code: outcome });
});

it('sends the same code for ten minutes, because messages can arrive in any order', async () => {
  const phoneNo = newNumber();
  const client = await server.connect();
  const sendCode = async () => {
    const { verificationId } = await client.request<{ verificationId: string }>({ do: 'sendCode', phoneNo });
    return { verificationId, code: await lastCode(server.baseUrl, phoneNo) };
  };
  const first = await sendCode();
  advanceClock(6);
  await sendCode();
  advanceClock(6);
  const third = await sendCode();
  expect(third.code).not.toBe(first.code);
  const { verificationId } = await sendCode();
  const signIn = { do: 'signInWithCode', verificationId, code: third.code } as const;
  expect(await client.request(signIn)).toMatchObject({ uid: expect.any(String) });
});

it('does not send a code again that was created while the clock was ahead', async () => {
  const phoneNo = newNumber();
  const createdAt = new Date(Date.now() + 365 * 24 * 60 * 60_000);
  await put(`oneTimeCodes/${phoneNo}`, { phoneNo, salt: 'old', triesLeft: 5, createdAt, endsAt: createdAt });
  await (await server.connect()).request({ do: 'sendCode', phoneNo });
  const sent = await store.list('oneTimeCodes', { where: [['phoneNo', '==', phoneNo]] });
  expect(new Set(sent.map(({ salt }) => salt)).size).toBe(2);
});

it('sends the code in the language of the app that the owner of the number uses', async () => {
  const [phoneNo, strangersNumber] = [newNumber(), newNumber()];
  for (const [path, language] of Object.entries(buildLanguageCatalog(new Date(), ['en', 'de'])))
    await put(path, language);
  const { uid } = (await server.signIn(phoneNo)).user;
  await put(`users/${uid}`, { language: 'de' });
  for (const number of [phoneNo, strangersNumber])
    await (await server.connect()).request({ do: 'sendCode', phoneNo: number });
  expect((await lastText(server.baseUrl, phoneNo)).slice(6)).toMatch(/^ ist dein Anmeldecode/);
  expect((await lastText(server.baseUrl, strangersNumber)).slice(6)).toMatch(/^ is your sign-in code/);
});

it('matches pre-registered staff by phone number, but not users who entered the number themselves', async () => {
  const [agentNumber, selfEnteredNumber] = [newNumber(), newNumber()];
  await put('users/dev', { phoneNo: agentNumber, role: 'deliveryAgent' });
  expect((await server.signIn(agentNumber)).user.uid).toBe('dev');

  const impostor = await server.signIn(newNumber());
  await put(`users/${impostor.user.uid}`, { phoneNo: selfEnteredNumber });
  await put('users/dev', { phoneNo: selfEnteredNumber });
  expect(['dev', impostor.user.uid]).not.toContain((await server.signIn(selfEnteredNumber)).user.uid);
});

async function submitAccountChooser(
  provider: Provider,
  form: Record<string, string>,
): Promise<ProviderResult> {
  const page = await fetch(`${server.baseUrl}/sign-in/${provider}`, {
    method: 'POST',
    body: new URLSearchParams(form),
  });
  const [, encodedResult] = /data-result="([^"]*)"/.exec(await page.text())!;
  return JSON.parse(encodedResult!.replaceAll('&quot;', '"'));
}

it('signs in with a provider credential, with a separate account per provider', async () => {
  const client = await server.connect();
  const enter = async (provider: Provider, email: string) => {
    const result = await submitAccountChooser(provider, { givenName: 'Asha', familyName: '"Menon"', email });
    const credential = 'credential' in result ? result.credential : '';
    return client.request<SignedIn>({ do: 'signInWithProvider', provider, credential });
  };
  const asha = await enter('google', 'asha@example.com');
  expect(asha).toMatchObject({ displayName: 'Asha "Menon"', email: 'asha@example.com' });
  expect((await enter('google', 'asha@example.com')).uid).toBe(asha.uid);
  expect((await enter('facebook', 'asha@example.com')).uid).not.toBe(asha.uid);

  expect(await submitAccountChooser('apple', { error: 'cancelled' })).toEqual({ error: 'cancelled' });
  const { credential } = (await submitAccountChooser('apple', { email: 'x@example.com' })) as {
    credential: string;
  };
  await expect(
    client.request({ do: 'signInWithProvider', provider: 'google', credential }),
  ).rejects.toMatchObject({ code: 'denied' });
});

it("asks Facebook about no more than a hundred of one guest's credentials in an hour", async () => {
  const { port } = await startTestServer(
    { facebook: { id: 'app', secret: 'secret' } },
    { behindProxy: true },
  );
  const askFacebook = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => Response.json({ data: { is_valid: false } }));
  onTestFinished(() => askFacebook.mockRestore());
  const enter = async (address: string) => {
    const client = await TestClient.open(`ws://localhost:${port}/cloud`, { 'X-Forwarded-For': address });
    return client.request({ do: 'signInWithProvider', provider: 'facebook', credential: 'made up' });
  };
  for (let count = 0; count < 100; count++)
    await expect(enter('203.0.113.1')).rejects.toMatchObject({ code: 'denied' });
  await expect(enter('203.0.113.1')).rejects.toMatchObject({ code: 'too-many' });
  expect(askFacebook).toHaveBeenCalledTimes(100);
  await expect(enter('203.0.113.2')).rejects.toMatchObject({ code: 'denied' });
});

it('signs out a blocked user immediately and rejects sign-in until unblocked', async () => {
  const number = newNumber();
  const { client, user } = await server.signIn(number);
  await put(`users/${user.uid}`, { active: false });
  await vi.waitFor(() => expect(client.events).toEqual([{ signedOut: 'blocked' }]));
  await expect(client.request({ do: 'identityToken' })).rejects.toMatchObject({ code: 'signed-out' });
  const disabledError = { code: 'disabled', message: ACCOUNT_DISABLED_MESSAGE };
  await expect(client.request({ do: 'resume', session: user.session })).rejects.toMatchObject(disabledError);
  await expect(server.signIn(number)).rejects.toMatchObject(disabledError);

  await put(`users/${user.uid}`, { active: true });
  expect(await client.request({ do: 'resume', session: user.session })).toBeNull();
  expect((await server.signIn(number)).user.uid).toBe(user.uid);
});

it('signs out the other connections and the identity tokens of a session, but not other sessions', async () => {
  const number = newNumber();
  const [{ client, user }, otherDevice] = [await server.signIn(number), await server.signIn(number)];
  const otherTab = await server.connect();
  await otherTab.request({ do: 'resume', session: user.session });
  const token = await otherTab.request<string>({ do: 'identityToken' });
  await client.request({ do: 'signOut' });

  const readOwn = { do: 'read', path: `users/${user.uid}` } as const;
  await expect(otherTab.request(readOwn)).rejects.toMatchObject({ code: 'denied' });
  expect([client.events, otherTab.events]).toEqual([[], [{ signedOut: 'ended' }]]);
  await expect(server.backend.auth.verifyAuthorizationHeader(token)).rejects.toMatchObject({
    code: 'signed-out',
  });
  expect(await otherDevice.client.request(readOwn)).toBeNull();
});

it('voids the sessions, codes and tokens of sandbox mode once the shop is real', async () => {
  const { client, user } = await server.signIn(newNumber());
  const token = await client.request<string>({ do: 'identityToken' });
  const phoneNo = newNumber();
  const { verificationId } = await client.request<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  const code = await lastCode(server.baseUrl, phoneNo);

  const { auth } = await createContext(loadConfig({ TEXT_MESSAGES_URL: 'http://127.0.0.1:9' }), store);
  const connection = { address: '203.0.113.7' } as ClientSession;
  expect(await auth.resume(user.session, connection)).toBeNull();
  await expect(auth.verifyAuthorizationHeader(token)).rejects.toMatchObject({ code: 'signed-out' });
  await expect(auth.signInWithCode(verificationId, code, connection)).rejects.toMatchObject({
    code: 'invalid',
  });
});

it('does not turn a real shop into a sandbox because TEXT_MESSAGES_URL is missing', async () => {
  await createContext(loadConfig({ TEXT_MESSAGES_URL: 'http://127.0.0.1:9' }), store);
  await expect(createContext(loadConfig({}), store)).rejects.toThrow(/^TEXT_MESSAGES_URL: missing/);
  await runCommand({ action: 'delete', path: 'secrets/tokens' }, store);
  expect(await createContext(loadConfig({}), store)).toMatchObject({ isSandbox: true });
});

it('authenticates HTTP requests with an identity token that expires after an hour', async () => {
  const phoneNo = newNumber();
  const { client, user } = await server.signIn(phoneNo);
  const token = await client.request<string>({ do: 'identityToken' });
  const getKey = async (token: string) => {
    const response = await fetch(`${server.baseUrl}/search-getSearchKey/`, {
      headers: { Authorization: `Bearer ${token}`, Origin: 'capacitor://localhost' },
    });
    expect(response.headers.get('access-control-allow-origin')).toBe('capacitor://localhost');
    return { status: response.status, ...((await response.json()) as { key?: string }) };
  };
  const { key } = await getKey(token);
  expect(await getKey('')).toMatchObject({ status: 200, key: expect.any(String) });
  expect(await getKey(key!)).toMatchObject({ status: 401 });
  expect(await getKey(`${token.slice(0, -2)}xx`)).toMatchObject({ status: 401 });
  const { claims } = JSON.parse(atob(user.device!.split('.')[0]!)) as { claims: string[] };
  expect(await getKey(`number:${phoneNo}.${claims[0]}`)).toMatchObject({ status: 401 });
  advanceClock(61);
  expect(await getKey(token)).toMatchObject({ status: 401 });
});

it.each([
  [true, 'guest'],
  [false, 'user'],
  // As the app, the server reads a switch that was imported as a text.
  ['false', 'user'],
])('with the approval of customers set to %j, a new one is a %s', async (appAccessOnApproval, role) => {
  onTestFinished(() => put('settings/environment', { appAccessOnApproval: false }));
  await put('settings/environment', { appAccessOnApproval });
  expect(await server.backend.callers.read('new')).toMatchObject({ role });
});

it.each<object>([
  { do: 'resume', session: {} },
  { do: 'sendCode', phoneNo: '12' },
  { do: 'sendCode', phoneNo: '+881612345678' },
  { do: 'signInWithCode', verificationId: '../users/x', code: null },
  { do: 'signInWithCode', verificationId: 'unknown', code: '123456' },
])('rejects the invalid sign-in request %o', async request => {
  const client = await server.connect();
  await expect(client.request(request as never)).rejects.toMatchObject({ code: 'invalid' });
});

it('disables the sandbox routes when a real SMS gateway is configured', async () => {
  const liveServer = await startTestServer({ sms: { url: 'http://127.0.0.1:9', body: '' } });
  // These pages would expose other users' codes and allow signing in as anyone.
  for (const path of ['/outbox', '/sign-in/google'])
    expect((await fetch(liveServer.baseUrl + path, { method: 'POST' })).status).toBe(404);
  const client = await liveServer.connect();
  await expect(
    client.request({ do: 'signInWithProvider', provider: 'google', credential: 'x' }),
  ).rejects.toMatchObject({ code: 'unavailable' });
});
