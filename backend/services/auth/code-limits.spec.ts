import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import type { ErrorCode } from '#domain/cloud/protocol';
import type { User } from '#domain/user/user';
import { startTestServer } from '#backend/testing/start-test-server';
import type { ClientSession } from './client-session.ts';

const TIMEOUT_MS = 200_000;

/** Starts a shop with a real SMS gateway, which is used from several IP addresses. */
async function startShop(maxCodesPerHour?: number) {
  const texts: string[] = [];
  const gateway = createServer((request, response) => {
    void request.toArray().then(chunks => {
      texts.push(String(chunks[0]));
      response.end();
    });
  });
  await new Promise<void>(resolve => gateway.listen(0, '127.0.0.1', resolve));
  afterAll(() => gateway.close());
  const url = `http://127.0.0.1:${(gateway.address() as AddressInfo).port}`;
  const sms = { url, body: 'phone={to}&message={text}' };
  const server = await startTestServer({ sms }, { maxCodesPerHour });
  const { auth, store } = server.backend;

  const requestCode = async (phoneNo: string, address: string, device?: string) =>
    (await auth.sendCode(phoneNo, { address } as ClientSession, device)).verificationId;
  const enterCode = (verificationId: string, code: string, address: string) =>
    auth.signInWithCode(verificationId, code, { address, switchUser() {} } as unknown as ClientSession);
  const outcome = (attempt: Promise<unknown>): Promise<'ok' | ErrorCode> =>
    attempt.then(
      () => 'ok',
      (error: ApiError) => error.code,
    );

  return {
    texts,
    store,
    requestCode,
    tryCode: (phoneNo: string, address: string) => outcome(requestCode(phoneNo, address)),
    /** Signs in with the number's latest message, after a few typing errors. */
    signIn(
      phoneNo: string,
      address: string,
      { device, errors = 0 }: { device?: string; errors?: number } = {},
    ) {
      const attempt = async () => {
        const verificationId = await requestCode(phoneNo, address, device);
        const message = texts.findLast(text => text.includes(encodeURIComponent(phoneNo)))!;
        for (let count = 0; count < errors; count++)
          expect(await outcome(enterCode(verificationId, 'wrong', address))).toBe('invalid');
        await enterCode(verificationId, /message=(\d{6})/.exec(message)![1]!, address);
      };
      return outcome(attempt());
    },
    /** Guesses codes until the shop refuses. Returns how many guesses it has evaluated. */
    async guess(phoneNos: readonly string[], address: string): Promise<number> {
      let evaluated = 0;
      for (const phoneNo of phoneNos) {
        const verificationId = await requestCode(phoneNo, address).catch(() => undefined);
        while (verificationId && (await outcome(enterCode(verificationId, 'wrong', address))) === 'invalid')
          evaluated++;
      }
      return evaluated;
    },
  };
}

const range = (length: number) => Array.from({ length }, (_, index) => index);
const phoneNo = (index: number) => `+91${9_000_000_000 + index}`;
const [owner, neighbor, newCustomer] = [phoneNo(1), phoneNo(2), phoneNo(3)] as const;
const strangersNumbers = range(600).map(index => phoneNo(1000 + index));

it('limits the codes for one number and from one address', async () => {
  const { tryCode, texts } = await startShop();
  for (let count = 0; count < 5; count++) expect(await tryCode(owner, '203.0.113.1')).toBe('ok');
  expect(await tryCode(owner, '203.0.113.1')).toBe('too-many');
  expect(texts[0]).toMatch(/^phone=%2B919000000001&message=\d{6}%20is%20your/);
  await Promise.all(strangersNumbers.slice(0, 70).map(number => tryCode(number, '203.0.113.1')));
  expect(texts).toHaveLength(60);
  // Requests from an address that is over its limit do not use up the number's quota.
  await Promise.all(range(5).map(() => tryCode(neighbor, '203.0.113.1')));
  expect(await tryCode(neighbor, '203.0.113.2')).toBe('ok');
});

it.each<[title: string, addresses: string[], maxCodesPerHour?: number]>([
  ['eight addresses', range(8).map(index => `198.51.100.${index}`)],
  ['90 addresses', range(90).map(index => `198.51.100.${index}`)],
  ['eight addresses, and the shop sends few codes,', range(8).map(index => `198.51.100.${index}`), 100],
  ['600 networks of one IPv6 provider', range(600).map(index => `2001:db8:${index}:1`)],
])(
  'sends codes to new customers and to staff on a new network while %s request all they can',
  async (_, addresses, maxCodesPerHour = 500) => {
    const shop = await startShop(maxCodesPerHour);
    expect(await shop.signIn(owner, '203.0.113.1')).toBe('ok');
    const customers = range(55).map(index => phoneNo(100 + index));
    await shop.store.transaction(async tx => {
      for (const phoneNo of customers) await tx.set(`users/${phoneNo}`, { phoneNo } as User);
    });

    const numbers = [...strangersNumbers, ...customers, ...range(10).map(() => owner)];
    await Promise.all(
      numbers.map((number, index) => shop.tryCode(number, addresses[index % addresses.length]!)),
    );
    expect(await shop.signIn(newCustomer, '203.0.113.2')).toBe('ok');
    expect(await shop.signIn(owner, '203.0.113.3')).toBe('ok');
    expect(await shop.signIn(owner, '203.0.113.4')).toBe('ok');
    expect(shop.texts.length).toBeLessThanOrEqual(maxCodesPerHour);
  },
  TIMEOUT_MS,
);

it(
  'evaluates at most 30 wrong codes a day from one address, and lets others sign in',
  async () => {
    const shop = await startShop();
    const sharedAddress = '198.51.100.0';
    for (const number of [owner, neighbor])
      expect(await shop.signIn(number, sharedAddress, { device: `phone of ${number}` })).toBe('ok');

    const addresses = range(25).map(index => `198.51.100.${index}`);
    for (const address of addresses) {
      const evaluated = await shop.guess([owner, neighbor, owner, ...strangersNumbers.slice(0, 5)], address);
      expect(evaluated).toBeGreaterThan(0);
      expect(evaluated).toBeLessThanOrEqual(30);
    }
    expect(await shop.tryCode(newCustomer, sharedAddress)).toBe('too-many');
    expect(await shop.signIn(newCustomer, '203.0.113.2')).toBe('ok');
    expect(await shop.signIn(owner, '203.0.113.3')).toBe('ok');
    expect(await shop.signIn(owner, sharedAddress, { device: `phone of ${owner}`, errors: 4 })).toBe('ok');
  },
  TIMEOUT_MS,
);

it('lets customers sign in at home after a stranger at the same address has guessed all they could', async () => {
  const shop = await startShop();
  const home = '2001:db8:1:1';
  for (const number of [owner, neighbor]) expect(await shop.signIn(number, home)).toBe('ok');
  expect(await shop.guess([...strangersNumbers.slice(0, 10), neighbor], '2001:db8:1:2')).toBeLessThanOrEqual(
    30,
  );
  expect(await shop.signIn(owner, home, { errors: 1 })).toBe('ok');
});

it(
  'does not count the typing errors of those who sign in',
  async () => {
    const shop = await startShop();
    for (const number of strangersNumbers.slice(0, 50))
      expect(await shop.signIn(number, '203.0.113.1', { errors: 2 })).toBe('ok');
  },
  TIMEOUT_MS,
);
