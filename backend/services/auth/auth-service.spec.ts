import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it, vi } from 'vitest';
import {
  accountDisabled,
  deviceBlocked,
  type Provider,
  type ProviderResult,
  type ErrorCode,
  type SignedIn,
} from '#domain/cloud/protocol';
import type { TestClient } from '#backend/testing/test-client';
import { startTestServer } from '#backend/testing/start-test-server';
import { lastCode } from '#backend/testing/sign-in';
import type { ClientSession } from './client-session.ts';

const shop = await startTestServer();
const { store } = shop.backend;
const put = (path: string, data: object) => store.transaction(tx => tx.merge(path, data));

let numbers = 9_000_000_000;
const newNumber = () => `+91${++numbers}`;

/** The shop's clock never goes back, so neither does that of these tests. */
const later = (minutes: number) => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 });

it('leads a phone number to the same account again and again', async () => {
  const number = newNumber();
  const { phone, person } = await shop.signIn(number);
  const other = await shop.signIn(number);
  expect(other.person.uid).toBe(person.uid);
  expect((await shop.signIn(newNumber())).person.uid).not.toBe(person.uid);

  const afterRestart = await shop.connect();
  expect(await afterRestart.ask({ do: 'resume', session: person.session })).toEqual(person);
  await phone.ask({ do: 'signOut' });
  expect(await (await shop.connect()).ask({ do: 'resume', session: person.session })).toBeNull();
  expect(await afterRestart.ask({ do: 'resume', session: other.person.session })).toEqual(other.person);
});

it.each<[what: string, wrongOnes: number, wait: number, uses: number, answer: 'in' | ErrorCode]>([
  ['a code counts', 0, 9, 1, 'in'],
  ['four slips are forgiven', 4, 0, 1, 'in'],
  ['after the fifth the right code does not count any more', 5, 0, 1, 'too-many'],
  ['a code whose answer got lost counts once more', 0, 0, 2, 'in'],
  ['a code is good for one sign-in', 0, 2, 2, 'invalid'],
  ['a code is good for ten minutes', 0, 11, 1, 'invalid'],
])('%s', async (_, wrongOnes, wait, uses, answer) => {
  const phoneNo = newNumber();
  const phone = await shop.connect();
  const { verificationId } = await phone.ask<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  const code = await lastCode(shop.address, phoneNo);
  const wrong = code === '000000' ? '000001' : '000000';
  const enter = (code: string) => phone.ask({ do: 'signInWithCode', verificationId, code });

  for (let slip = 0; slip < wrongOnes; slip++)
    await expect(enter(wrong)).rejects.toMatchObject({ code: 'invalid' });
  for (let use = 1; use < uses; use++) await enter(code);
  later(wait);
  if (answer === 'in') expect(await enter(code)).toMatchObject({ uid: expect.any(String) });
  else await expect(enter(code)).rejects.toMatchObject({ code: answer });
});

it('knows staff by the number in the record that the back office wrote, and nobody by a number typed in', async () => {
  const [agents, typed] = [newNumber(), newNumber()];
  await put('users/dev', { phoneNo: agents, role: 'deliveryAgent' });
  expect((await shop.signIn(agents)).person.uid).toBe('dev');

  const impostor = await shop.signIn(newNumber());
  await put(`users/${impostor.person.uid}`, { phoneNo: typed });
  await put('users/dev', { phoneNo: typed });
  expect(['dev', impostor.person.uid]).not.toContain((await shop.signIn(typed)).person.uid);
});

async function choose(provider: Provider, choice: Record<string, string>): Promise<ProviderResult> {
  const page = await fetch(`${shop.address}/sign-in/${provider}`, {
    method: 'POST',
    body: new URLSearchParams(choice),
  });
  const [, answer] = /data-answer="([^"]*)"/.exec(await page.text())!;
  return JSON.parse(answer!.replace(/&#(\d+);/g, (_, sign) => String.fromCharCode(Number(sign))));
}

it('signs in whom a provider vouches for, each to an account of their own', async () => {
  const phone = await shop.connect();
  const enter = async (provider: Provider, email: string) => {
    const answer = await choose(provider, { givenName: 'Asha', familyName: '"Menon"', email });
    const credential = 'credential' in answer ? answer.credential : '';
    return phone.ask<SignedIn>({ do: 'signInWithProvider', provider, credential });
  };
  const asha = await enter('google', 'asha@example.com');
  expect(asha).toMatchObject({ displayName: 'Asha "Menon"', email: 'asha@example.com' });
  expect((await enter('google', 'asha@example.com')).uid).toBe(asha.uid);
  expect((await enter('facebook', 'asha@example.com')).uid).not.toBe(asha.uid);

  expect(await choose('apple', { refused: 'cancelled' })).toEqual({ refused: 'cancelled' });
  const { credential } = (await choose('apple', { email: 'x@example.com' })) as { credential: string };
  await expect(phone.ask({ do: 'signInWithProvider', provider: 'google', credential })).rejects.toMatchObject(
    { code: 'denied' },
  );
});

it('shuts out a blocked person at once, everywhere, until the block ends', async () => {
  const number = newNumber();
  const { phone, person } = await shop.signIn(number);
  await put(`users/${person.uid}`, { active: false });
  await vi.waitFor(() => expect(phone.notices).toEqual([{ signedOut: 'blocked' }]));
  await expect(phone.ask({ do: 'identityToken' })).rejects.toMatchObject({ code: 'signed-out' });
  const shut = { code: 'disabled', message: accountDisabled };
  await expect(phone.ask({ do: 'resume', session: person.session })).rejects.toMatchObject(shut);
  await expect(shop.signIn(number)).rejects.toMatchObject(shut);

  await put(`users/${person.uid}`, { active: true });
  expect(await phone.ask({ do: 'resume', session: person.session })).toBeNull();
  expect((await shop.signIn(number)).person.uid).toBe(person.uid);
});

it('says over plain HTTP who is asking, for an hour', async () => {
  const { phone } = await shop.signIn(newNumber());
  const token = await phone.ask<string>({ do: 'identityToken' });
  const getKey = async (token: string) => {
    const answer = await fetch(`${shop.address}/search-getSearchKey/`, {
      headers: { Authorization: `Bearer ${token}`, Origin: 'capacitor://localhost' },
    });
    expect(answer.headers.get('access-control-allow-origin')).toBe('capacitor://localhost');
    return { status: answer.status, ...((await answer.json()) as { key?: string }) };
  };
  const { key } = await getKey(token);
  expect(await getKey('')).toMatchObject({ status: 200, key: expect.any(String) });
  expect(await getKey(key!)).toMatchObject({ status: 401 });
  expect(await getKey(`${token.slice(0, -2)}xx`)).toMatchObject({ status: 401 });
  later(61);
  expect(await getKey(token)).toMatchObject({ status: 401 });
});

it.each<object>([
  { do: 'resume', session: {} },
  { do: 'sendCode', phoneNo: '12' },
  { do: 'signInWithCode', verificationId: '../users/x', code: null },
  { do: 'signInWithCode', verificationId: 'unknown', code: '123456' },
])('does not take %o for anybody', async request => {
  const phone = await shop.connect();
  await expect(phone.ask(request as never)).rejects.toMatchObject({ code: 'invalid' });
});

it('guards the phones of a shop that serves real people', async () => {
  const texts: string[] = [];
  const gateway = createServer(async (request, response) => {
    texts.push(String((await request.toArray())[0]));
    response.end();
  });
  await new Promise<void>(up => gateway.listen(0, '127.0.0.1', up));
  afterAll(() => gateway.close());
  const url = `http://127.0.0.1:${(gateway.address() as AddressInfo).port}`;
  const real = await startTestServer({ texts: { url, body: 'phone={to}&message={text}' } });

  const phone: TestClient = await real.connect();
  const sendCode = (phoneNo: string) => phone.ask({ do: 'sendCode', phoneNo });
  for (let time = 0; time < 5; time++) await sendCode('+919000000001');
  const refusal = { code: 'too-many', message: deviceBlocked };
  await expect(sendCode('+919000000001')).rejects.toMatchObject(refusal);
  await sendCode('+919000000002');
  expect(texts[5]).toMatch(/^phone=%2B919000000002&message=\d{6}%20is%20your/);
  const others = Array.from({ length: 60 }, (_, index) => sendCode(`+9191000000${10 + index}`));
  expect((await Promise.allSettled(others)).map(({ status }) => status)).toContain('rejected');
  expect(texts).toHaveLength(59);
  // Who has used up their own share takes nobody else's.
  await Promise.allSettled(Array.from({ length: 5 }, () => sendCode('+919000000003')));
  await real.backend.identity.sendCode('+919000000003', { address: '203.0.113.7' } as ClientSession);

  // Nobody may read others' codes or choose who they are.
  for (const path of ['/outbox', '/sign-in/google'])
    expect((await fetch(real.address + path, { method: 'POST' })).status).toBe(404);
  await expect(
    phone.ask({ do: 'signInWithProvider', provider: 'google', credential: 'x' }),
  ).rejects.toMatchObject({ code: 'unavailable' });
});
