import { expect, it, vi } from 'vitest';
import { ACCOUNT_DISABLED_MESSAGE, type StoredFile } from '#domain/cloud/protocol';
import { newUser } from '#domain/user/new-user';
import { defaultProfileImage } from '#domain/user/user';
import type { TestClient } from '#backend/testing/test-client';
import { startTestServer } from '#backend/testing/start-test-server';

const ashaPhoneNo = '+919000000001';
const server = await startTestServer();
const { store } = server.backend;

const onePixelPng =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

async function upload(client: TestClient, path: string): Promise<string> {
  const token = await client.request({ do: 'identityToken' });
  const headers = { Authorization: `Bearer ${token}` };
  const response = await fetch(`${server.baseUrl}/files/${path}`, {
    method: 'POST',
    headers,
    body: onePixelPng,
  });
  return ((await response.json()) as StoredFile).url;
}

it('signs out a blocked user and erases personal data, but keeps what was ordered or paid', async () => {
  await store.transaction(tx => tx.set('users/boss', { role: 'admin', phoneNo: '+919000000002' }));
  const { client: adminClient } = await server.signIn('+919000000002');
  const { client: ashaClient, user } = await server.signIn(ashaPhoneNo);
  const asha = `users/${user.uid}`;
  const userDocument = newUser(
    { name: 'Asha', email: 'asha@example.com', phoneNo: ashaPhoneNo, loginMode: 'otp' },
    new Date(),
  );
  await ashaClient.write(asha, userDocument);
  const imageUrl = await upload(ashaClient, `profile/${user.uid}/images/1.png`);
  await ashaClient.write(asha, { dP: imageUrl, birthday: '2000-01-01', deviceTokens: ['phone-of-asha'] });
  await ashaClient.write(`${asha}/addresses/home`, { city: 'Kochi' });
  await ashaClient.write(`userMetaData/${user.uid}`, { appVersion: '1', device: { model: 'X' } });
  const stockRequestPath = `products/tea/notifications/${user.uid}` as const;
  await store.transaction(async tx => {
    await tx.set('orders/1', { orderId: 1, userId: user.uid, userName: 'Asha' });
    await tx.set(stockRequestPath, { createdAt: tx.now });
    const plan = {
      userId: user.uid,
      ordersAt: ['2099-01-01'],
      orderCreated: 0,
      qtyPerDay: 1,
      amountPayable: 60,
    };
    await tx.set('subscriptions/prepaid', {
      ...plan,
      payment: { mode: 'paytm', completed: true, details: null },
    });
    await tx.set('subscriptions/cash', {
      ...plan,
      payment: { mode: 'cash', completed: false, details: null },
    });
    await tx.set(`priceRequests/${user.uid}`, { name: 'Asha' });
    await tx.set('serviceRequests/1', { userId: user.uid, userName: 'Asha', response: 'Hi' });
    await tx.set(`products/tea/ratings/${user.uid}`, { rating: 5, userName: 'Asha', status: 'approved' });
    await tx.set('appointments/1', { user: { id: user.uid, name: 'Asha' }, status: 'accepted' });
    await tx.set('forms/1', { userId: user.uid });
    await tx.set('feedbacks/1', { userId: user.uid, userName: 'Asha', description: 'Hi', images: [] });
  });
  expect((await fetch(new URL(imageUrl, server.baseUrl))).status).toBe(200);
  const addresses: number[] = [];
  await ashaClient.watch(`${asha}/addresses`, {}, rows => addresses.push(rows.length));

  await adminClient.write(`block/${user.uid}`, { deleteData: true });
  await vi.waitFor(() => expect(ashaClient.events).toEqual([{ signedOut: 'blocked' }]));
  await vi.waitFor(() => expect(addresses).toEqual([1, 0]));
  await expect(ashaClient.write(asha, { name: 'Me again' })).rejects.toMatchObject({ code: 'denied' });
  await expect(server.signIn(ashaPhoneNo)).rejects.toMatchObject({
    code: 'disabled',
    message: ACCOUNT_DISABLED_MESSAGE,
  });

  const anonymized = {
    name: 'user',
    email: '',
    phoneNo: '',
    dP: defaultProfileImage,
    active: false,
    deviceTokens: [],
  };
  await vi.waitFor(async () => expect(await store.read(asha)).toMatchObject(anonymized));
  expect(await store.read(asha)).not.toHaveProperty('birthday');
  expect(await store.read(`chats/${user.uid}`)).toMatchObject({ name: 'user', userPhoneNo: '' });
  expect(await store.read(`${asha}/addresses/home`)).toBeUndefined();
  for (const path of [
    ...[stockRequestPath, `priceRequests/${user.uid}` as const],
    ...(['feedbacks/1', 'serviceRequests/1', 'appointments/1', 'forms/1'] as const),
  ])
    expect(await store.read(path)).toBeUndefined();
  expect(await store.read(`userMetaData/${user.uid}`)).toBeUndefined();
  expect((await fetch(new URL(imageUrl, server.baseUrl))).status).toBe(404);
  expect(await store.read('orders/1')).toMatchObject({ userName: 'Asha' });
  expect(await store.read('subscriptions/prepaid')).toMatchObject({ ended: { paid: 60 } });
  expect(await store.read('subscriptions/cash')).toBeUndefined();
  expect(await store.read(`products/tea/ratings/${user.uid}`)).toMatchObject({ rating: 5, userName: 'user' });
  await expect(server.signIn(ashaPhoneNo), 'still blocked after erasure').rejects.toMatchObject({
    code: 'disabled',
  });

  await adminClient.request({
    do: 'write',
    writeId: 'unblock',
    writes: [{ kind: 'delete', path: `block/${user.uid}` }],
  });
  expect((await server.signIn(ashaPhoneNo)).user.uid).toBe(user.uid);
});
