import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it, onTestFinished, vi } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import type { ErrorCode } from '#domain/cloud/protocol';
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
  const { auth, tokens } = server.backend;

  /** The tokens of the devices from which somebody has signed in. */
  const deviceTokens = new Map<string, string>();
  const connect = (address: string, device = '') => {
    const knownNumbers = tokens.verify<string[]>('device', deviceTokens.get(device) ?? '') ?? [];
    return { address, knownNumbers, switchUser() {} } as unknown as ClientSession;
  };
  const outcome = (attempt: Promise<unknown>): Promise<'ok' | ErrorCode> =>
    attempt.then(
      () => 'ok',
      (error: ApiError) => error.code,
    );

  return {
    texts,
    /** Signs in with the number's latest message. */
    signIn(phoneNo: string, address: string, device?: string) {
      const attempt = async () => {
        const connection = connect(address, device);
        const { verificationId } = await auth.sendCode(phoneNo, connection);
        const message = texts.findLast(text => text.includes(encodeURIComponent(phoneNo)))!;
        const code = /message=(\d{6})/.exec(message)![1]!;
        const signedIn = await auth.signInWithCode(verificationId, code, connection);
        if (device) deviceTokens.set(device, signedIn.device!);
      };
      return outcome(attempt());
    },
    /** Requests a code and guesses until the shop refuses. Returns how many guesses it has evaluated. */
    async guess(phoneNo: string, address: string): Promise<number> {
      const connection = connect(address);
      const { verificationId } = await auth
        .sendCode(phoneNo, connection)
        .catch(() => ({ verificationId: '' }));
      const enterWrongCode = () => outcome(auth.signInWithCode(verificationId, 'wrong', connection));
      let evaluated = 0;
      while (verificationId && (await enterWrongCode()) === 'invalid') evaluated++;
      return evaluated;
    },
  };
}

const range = (length: number) => Array.from({ length }, (_, index) => index);
const phoneNo = (index: number) => `+91${9_000_000_000 + index}`;
const [owner, newCustomer] = [phoneNo(1), phoneNo(2)] as const;
const strangersNumbers = range(600).map(index => phoneNo(1000 + index));
const ownPhone = 'the phone that the owner has signed in from';

type Attack = (shop: Awaited<ReturnType<typeof startShop>>) => Promise<unknown>;

/** Requests codes for the owner's number and many others, from each address in turn. */
const requestFrom =
  (addresses: readonly string[]): Attack =>
  shop =>
    Promise.all(
      [...range(20).map(() => owner), ...strangersNumbers].map((number, index) =>
        shop.guess(number, addresses[index % addresses.length]!),
      ),
    );
const ipv4 = (count: number) => range(count).map(index => `198.51.${index >> 8}.${index % 256}`);

const signInFromManyDevices: Attack = async shop => {
  for (const attempt of range(24))
    await Promise.all(
      range(10).map(index => shop.signIn(phoneNo(100 + index), '198.51.0.0', `device ${attempt % 8}`)),
    );
};

it.each<[attackers: string, attack: Attack, maxCodesPerHour?: number]>([
  ['one address requests', requestFrom(ipv4(1))],
  ['16 addresses request', requestFrom(ipv4(16))],
  ['90 addresses request', requestFrom(ipv4(90))],
  ['eight addresses of a shop that sends few codes request', requestFrom(ipv4(8)), 100],
  ['600 networks of one IPv6 provider request', requestFrom(range(600).map(index => `2001:db8:${index}:1`))],
  ['ten customers with eight devices each use', signInFromManyDevices],
  ['ten customers of a shop that sends few codes use', signInFromManyDevices, 100],
])(
  'sends codes to newcomers and to staff on known and new devices while %s all they can',
  async (_, attack, maxCodesPerHour = 500) => {
    const shop = await startShop(maxCodesPerHour);
    expect(await shop.signIn(owner, '203.0.113.1', ownPhone)).toBe('ok');
    await attack(shop);
    expect(await shop.signIn(newCustomer, '203.0.113.2')).toBe('ok');
    expect(await shop.signIn(owner, '203.0.113.3')).toBe('ok');
    expect(await shop.signIn(owner, '198.51.0.0', ownPhone)).toBe('ok');
    expect(shop.texts.length).toBeLessThanOrEqual(maxCodesPerHour);
  },
  TIMEOUT_MS,
);

it.each([
  ['16 addresses of a mobile operator', ipv4(16), ipv4(16)],
  ['a wide IPv6 network', ['2001:db8:1:1'], ['2001:db8:1:1', '2001:db8:1:2']],
])('signs newcomers in at %s that a stranger has used for guessing', async (_, addresses, newcomers) => {
  const shop = await startShop();
  const guesses = addresses.flatMap(address =>
    range(3).map(index => shop.guess(phoneNo(index + 10), address)),
  );
  expect(await Promise.all(guesses)).toEqual(guesses.map(() => 5));
  const signIns = newcomers.map((address, index) => shop.signIn(strangersNumbers[index]!, address));
  expect(await Promise.all(signIns)).toEqual(newcomers.map(() => 'ok'));
});

it.each<[strangers: string, attack: Attack, messages: number]>([
  [
    'request and guess the codes for their number',
    shop => Promise.all(range(120).map(index => shop.guess(owner, ipv4(60)[index % 60]!))),
    30,
  ],
  ['at 600 addresses use up all codes for others', requestFrom(ipv4(600)), 500],
])(
  'signs customers in on their own phone, however many strangers %s',
  async (_, attack, messages) => {
    const shop = await startShop();
    expect(await shop.signIn(owner, '203.0.113.1', ownPhone)).toBe('ok');
    await attack(shop);
    expect(shop.texts).toHaveLength(messages);
    const signIns = [];
    for (let count = 0; count < 11; count++) signIns.push(await shop.signIn(owner, '198.51.0.0', ownPhone));
    expect(signIns).toEqual([...range(10).map(() => 'ok'), 'too-many']);
  },
  TIMEOUT_MS,
);

it(
  'sends codes to the 75 newcomers of an office, although some have mistyped theirs',
  async () => {
    const shop = await startShop();
    for (const number of strangersNumbers.slice(0, 5))
      expect(await shop.guess(number, '203.0.113.1')).toBe(5);
    for (const number of strangersNumbers.slice(0, 75))
      expect(await shop.signIn(number, '203.0.113.1')).toBe('ok');
  },
  TIMEOUT_MS,
);

it('limits what the customers with many numbers cost in an hour', async () => {
  const shop = await startShop(20);
  const signInAll = () =>
    Promise.all(ipv4(12).map((address, index) => shop.signIn(phoneNo(index), address, `device ${index}`)));
  expect(await signInAll()).toEqual(range(12).map(() => 'ok'));
  for (let count = 0; count < 10; count++) await signInAll();
  expect(shop.texts.length).toBeLessThanOrEqual(40);
});

it('warns the owner once when half of the codes of an hour are used', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const shop = await startShop(10);
  for (const [index, address] of ipv4(8).entries()) {
    await shop.guess(phoneNo(index), address);
    expect(warn).toHaveBeenCalledTimes(index < 4 ? 0 : 1);
  }
  expect(warn.mock.lastCall!.join(' ')).toContain('WARN Half of the 10 sign-in codes');
});
