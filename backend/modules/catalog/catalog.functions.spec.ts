import { expect, it } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import type { ProductSearchResult, ProductSearchRequest } from '#domain/search/product-search';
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

it('accepts one price request per user, only for the caller', async () => {
  const name = 'products-sendPriceRequest';
  expect(await call(name, asha.uid)).toEqual({ status: 'sent' });
  expect(await call(name, asha.uid)).toEqual({ status: 'already_sent' });
  expect(await store.read(`priceRequests/${asha.uid}`)).toMatchObject({
    phoneNo: '+919000000001',
    active: false,
  });
  await expect(call(name, dev.uid)).rejects.toMatchObject({ code: 'denied' });
});

it('does not sell the stock of a product again as that of its options', async () => {
  const priceList = ['7', ''].map(totalQuantity => ({
    weight: `${totalQuantity} kg`,
    price: 1,
    totalQuantity,
  }));
  await merge('products/umbrella', { prodName: 'Umbrella', productQty: '5', priceList });
  await merge(`users/${asha.uid}`, { role: 'admin' });
  await call('products-makeCopies', { copies: 1, product: { id: 'umbrella' }, requestId: 'one' });
  await merge(`users/${asha.uid}`, { role: 'user' });
  expect(await store.list('products/umbrella/options')).toMatchObject([
    { productQty: '0', priceList: [{ totalQuantity: '0' }, { totalQuantity: '' }] },
  ]);
});

it('adds no more options to a product that has hundreds', async () => {
  const options = Array.from({ length: 195 }, (_, index) => ({ optionId: `${index}`, coverPic: '' }));
  await merge('products/socks', { prodName: 'Socks', options });
  await merge(`users/${asha.uid}`, { role: 'admin' });
  const copy = (copies: number) =>
    call('products-makeCopies', { copies, product: { id: 'socks' }, requestId: `${copies}` });
  await expect(copy(6)).rejects.toMatchObject({ code: 'conflict' });
  await copy(5);
  await merge(`users/${asha.uid}`, { role: 'user' });
  expect(await store.list('products/socks/options')).toHaveLength(5);
});

it("applies the current role of the search key's user", async () => {
  await merge('products/offered', { prodName: 'Lamp', status: true });
  await merge('products/hidden', { prodName: 'Lamp', status: false });
  const token = await ashaClient.request<string>({ do: 'identityToken' });
  const response = await fetch(`${server.baseUrl}/search-getSearchKey/`, {
    headers: { Authorization: `Bearer ${token}` },
  });
  const { key } = (await response.json()) as { key: string };
  const found = async (key: string) => {
    const argument: ProductSearchRequest = { key, page: 0, text: 'lamp' };
    return (await call<ProductSearchResult>('search-findProducts', argument, guest)).products.length;
  };

  expect(await found(key)).toBe(1);
  await merge(`users/${asha.uid}`, { role: 'admin' });
  expect(await found(key)).toBe(2);
  await merge(`users/${asha.uid}`, { role: 'user', active: false });
  for (const invalidKey of [key, `${key}0`, token, ''])
    await expect(found(invalidKey)).rejects.toMatchObject({ code: 'denied' });
});
