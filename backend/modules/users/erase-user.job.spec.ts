import { expect, it, vi } from 'vitest';
import { accountDisabled, type StoredFile } from '#domain/cloud/protocol';
import { newUser } from '#domain/user/new-user';
import { defaultPicture } from '#domain/user/user';
import type { TestClient } from '#backend/testing/test-client';
import { startTestServer } from '#backend/testing/start-test-server';

const ashasNumber = '+919000000001';
const shop = await startTestServer();
const { store } = shop.backend;

const dot =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

async function upload(phone: TestClient, path: string): Promise<string> {
  const token = await phone.ask({ do: 'identityToken' });
  const headers = { Authorization: `Bearer ${token}` };
  const answer = await fetch(`${shop.address}/files/${path}`, { method: 'POST', headers, body: dot });
  return ((await answer.json()) as StoredFile).url;
}

it('puts somebody out who has the shop open, and forgets her, while the shop keeps its books', async () => {
  await store.transaction(tx => tx.set('users/boss', { role: 'admin', phoneNo: '+919000000002' }));
  const { phone: bossPhone } = await shop.signIn('+919000000002');
  const { phone: ashasPhone, person } = await shop.signIn(ashasNumber);
  const asha = `users/${person.uid}`;
  const record = newUser(
    { name: 'Asha', email: 'asha@example.com', phoneNo: ashasNumber, loginMode: 'otp' },
    new Date(),
  );
  await ashasPhone.write(asha, record);
  const picture = await upload(ashasPhone, `profile/${person.uid}/images/1.png`);
  await ashasPhone.write(asha, { dP: picture, birthday: '2000-01-01', deviceTokens: ['phone-of-asha'] });
  await ashasPhone.write(`${asha}/addresses/home`, { city: 'Kochi' });
  await ashasPhone.write(`userMetaData/${person.uid}`, { appVersion: '1', device: { model: 'X' } });
  const waits = `products/tea/notifications/${person.uid}`;
  await store.transaction(async tx => {
    await tx.set('orders/1', { orderId: 1, userId: person.uid, userName: 'Asha' });
    await tx.set(waits, { createdAt: tx.now });
  });
  expect((await fetch(new URL(picture, shop.address))).status).toBe(200);
  const addresses: number[] = [];
  await ashasPhone.watch(`${asha}/addresses`, {}, rows => addresses.push(rows.length));

  await bossPhone.write(`block/${person.uid}`, { deleteData: true });
  await vi.waitFor(() => expect(ashasPhone.notices).toEqual([{ signedOut: 'blocked' }]));
  await vi.waitFor(() => expect(addresses).toEqual([1, 0]));
  await expect(ashasPhone.write(asha, { name: 'Me again' })).rejects.toMatchObject({ code: 'denied' });
  await expect(shop.signIn(ashasNumber)).rejects.toMatchObject({
    code: 'disabled',
    message: accountDisabled,
  });

  const forgotten = {
    name: 'user',
    email: '',
    phoneNo: '',
    dP: defaultPicture,
    active: false,
    deviceTokens: [],
  };
  await vi.waitFor(async () => expect(await store.read(asha)).toMatchObject(forgotten));
  expect(await store.read(asha)).not.toHaveProperty('birthday');
  expect(await store.read(`chats/${person.uid}`)).toMatchObject({ name: 'user', userPhoneNo: '' });
  expect(await store.read(`${asha}/addresses/home`)).toBeUndefined();
  expect(await store.read(waits)).toBeUndefined();
  expect(await store.read(`userMetaData/${person.uid}`)).toBeUndefined();
  expect((await fetch(new URL(picture, shop.address))).status).toBe(404);
  expect(await store.read('orders/1')).toMatchObject({ userName: 'Asha' });
  await expect(shop.signIn(ashasNumber), 'also once she is forgotten').rejects.toMatchObject({
    code: 'disabled',
  });

  await bossPhone.ask({
    do: 'write',
    writeId: 'mercy',
    writes: [{ kind: 'delete', path: `block/${person.uid}` }],
  });
  expect((await shop.signIn(ashasNumber)).person.uid).toBe(person.uid);
});
