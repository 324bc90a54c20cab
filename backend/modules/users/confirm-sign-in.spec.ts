import { expect, it } from 'vitest';
import type { SignedIn } from '#domain/cloud/protocol';
import { newUser } from '#domain/user/new-user';
import type { User } from '#domain/user/user';
import { startTestServer } from '#backend/testing/start-test-server';
import type { TestClient } from '#backend/testing/test-client';

const server = await startTestServer();
const { store, tokens } = server.backend;

const ownNumber = '+919000000001';
const victimsNumber = '+919000000099';

async function signInWithGoogle() {
  const client = await server.connect();
  const profile = { subject: 'stranger', displayName: 'Stranger', email: 'stranger@example.com' };
  const credential = tokens.sign('google fake sign-in', profile, 60_000);
  const user = await client.request<SignedIn>({ do: 'signInWithProvider', provider: 'google', credential });
  return { client, user };
}

/** Writes to the shop in every way, and returns what staff read about the sender. */
async function contactStaff(client: TestClient, uid: string) {
  const now = new Date();
  await client.write(`feedbacks/${uid}`, {
    ...{
      userId: uid,
      userName: '',
      userPhone: victimsNumber,
      description: 'Hello',
      images: [],
      createdAt: now,
    },
  });
  await client.request({ do: 'call', name: 'products-sendPriceRequest', argument: uid });
  await client.write(`chats/${uid}`, { name: 'The victim', userPhoneNo: victimsNumber });
  const chat = (await store.read(`chats/${uid}`))!;
  const feedback = (await store.read(`feedbacks/${uid}`))!;
  return [
    await store.read(`users/${uid}`),
    { phoneNo: chat.userPhoneNo, isPhoneVerified: chat.isPhoneVerified },
    { phoneNo: feedback.userPhone, isPhoneVerified: feedback.isPhoneVerified },
    await store.read(`priceRequests/${uid}`),
  ];
}

it.each<[title: string, signIn: typeof signInWithGoogle, expected: Partial<User>]>([
  [
    'the number that received the code, whatever the app says',
    () => server.signIn(ownNumber),
    { phoneNo: ownNumber, isPhoneVerified: true },
  ],
  [
    'that nobody has verified the number after a social sign-in',
    signInWithGoogle,
    { phoneNo: victimsNumber, isPhoneVerified: false },
  ],
])('tells staff %s', async (_, signIn, expected) => {
  const { client, user } = await signIn();
  const claimed = newUser(
    { name: 'The victim', email: '', phoneNo: victimsNumber, loginMode: 'otp' },
    new Date(),
  );
  await client.write(`users/${user.uid}`, claimed);
  for (const record of await contactStaff(client, user.uid)) expect(record).toMatchObject(expected);

  await client.write(`users/${user.uid}`, { phoneNo: '+919000000098' });
  expect((await store.read(`users/${user.uid}`))!.isPhoneVerified).toBe(expected.isPhoneVerified);
  await expect(
    client.write(`users/${user.uid}`, { isPhoneVerified: !expected.isPhoneVerified }),
  ).rejects.toMatchObject({
    code: 'denied',
  });
});

it('stores no phone number as a name, and finds the user only by their name', async () => {
  const { client, user } = await server.signIn('+919000000002');
  await client.write(
    `users/${user.uid}`,
    newUser({ name: victimsNumber, email: '', phoneNo: '', loginMode: 'otp' }, new Date()),
  );
  expect(await store.read(`users/${user.uid}`)).toMatchObject({ name: 'user', lowercaseName: 'user' });
  const name = 'Studio 1990-2020';
  await client.write(`users/${user.uid}`, { name, lowercaseName: 'the victim' });
  expect(await store.read(`users/${user.uid}`)).toMatchObject({ name, lowercaseName: name.toLowerCase() });
});
