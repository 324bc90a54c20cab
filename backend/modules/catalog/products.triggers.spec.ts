import { beforeEach, expect, it, vi } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import { startTestServer } from '#backend/testing/start-test-server';

const server = await startTestServer();
const { store } = server.backend;
const write = (documents: Record<string, object | null>) =>
  store.transaction(async tx => {
    for (const [path, data] of Object.entries(documents))
      await (data ? tx.merge(path as AnyPath, data) : tx.delete(path));
  });
const asha = 'users/asha';
const message = { type: 'link', author: 'admin', message: 'Tea is back in stock.', productId: 'tea' };

beforeEach(() =>
  write({
    'products/tea': {
      prodName: 'Tea',
      purchasePrice: 40,
      priceList: [{ weight: '1', purchasePrice: 40 }],
      stopWhenNoQty: true,
      productQty: '0',
      status: true,
    },
    'features/multiVendor/vendors/vera': { name: 'Vera', activeByVendor: true },
    [asha]: { name: 'Asha' },
  }),
);

const notificationsSent = () =>
  vi.waitFor(async () => {
    const pendingJobs = `select name from job where name = 'notifyBackInStock'`;
    expect(await store.database.query(pendingJobs)).toEqual([]);
  });

it('keeps the copies in product lists up to date, without purchase prices', async () => {
  const copies = ['widgets/w1/products/tea', 'features/bestsellers/products/tea'];
  for (const copy of copies) {
    await write({ [copy]: { data: { prodName: 'Old tea', purchasePrice: 40 } } });
    expect(await store.read(copy)).toMatchObject({ data: { prodName: 'Tea', priceList: [{ weight: '1' }] } });
  }
  await write({ 'products/tea': { prodName: 'New tea', vendorId: 'vera' } });
  for (const copy of copies) {
    const { data } = (await store.read(copy))!;
    expect(data).toMatchObject({ prodName: 'New tea', vendorName: 'Vera' });
    expect(JSON.stringify(data)).not.toContain('purchasePrice');
  }
  await write({ 'products/tea': null });
  for (const copy of copies) expect(await store.read(copy)).toBeUndefined();
});

it("passes a product's new vendor, categories and rating on to its options", async () => {
  const option = 'products/tea/options/green';
  await write({
    'products/tea': { vendorId: '' },
    [option]: { prodName: 'Green tea', vendorId: '', brands: ['own'] },
  });
  const rating = { avgRating: 4.5, totalRatings: 2 };
  const changes = { vendorId: 'vera', categories: ['drinks'], approved: true, rating };
  await write({ 'products/tea': changes });
  expect(await store.read(option)).toMatchObject({
    ...changes,
    vendorName: 'Vera',
    prodName: 'Green tea',
    brands: ['own'],
  });
  await write({ [option]: null });
});

it.each([
  ['closed', { name: 'Vera & Co', activeByVendor: false }, false],
  ['switched off', { name: 'Vera & Co', active: false }, true],
  ['deleted', null, true],
])('deactivates products and their options when their vendor is %s', async (_, vendor, vendorDisabled) => {
  await write({ 'features/multiVendor/vendors/vera': { name: 'Vera' }, 'products/tea': null });
  const option = 'products/tea/options/red';
  await write({ 'products/tea': { vendorId: 'vera' }, [option]: { vendorId: 'vera' } });
  await write({ 'features/multiVendor/vendors/vera': vendor });
  for (const path of ['products/tea', option])
    await vi.waitFor(async () =>
      expect(await store.read(path)).toMatchObject({
        vendorName: vendor?.name ?? '',
        inactiveByVendor: true,
        vendorDisabled,
      }),
    );
});

it.each([
  ['products/tea', { prodPrice: 5 }],
  ['products/tea/options/red', { prodName: 'Tea', prodPrice: 5, stopWhenNoQty: true, productQty: '0' }],
])('notifies waiting customers once when %s is back in stock', async (path, product) => {
  await write({ [path]: product, [`${path}/notifications/asha`]: { createdAt: new Date() } });
  const listMessages = () => store.list('chats/asha/messages');
  const before = (await listMessages()).length;
  await write({ [path]: { productQty: '5', status: false } });
  await write({ [path]: { status: true } });
  await vi.waitFor(async () => expect(await listMessages()).toHaveLength(before + 1));
  expect(await listMessages()).toContainEqual(expect.objectContaining(message));
  expect(await store.read('chats/asha')).toMatchObject({ lastMessage: message.message });
  await write({ [path]: { productQty: '0' } });
  await write({ [path]: { productQty: '' } });
  expect(await store.list(`${path}/notifications`)).toEqual([]);
  expect(await listMessages()).toHaveLength(before + 1);
});

it('notifies a customer who asked on an outdated page, after the product was restocked', async () => {
  await write({ 'products/tea': { productQty: '5' } });
  await notificationsSent();
  const listMessages = () => store.list('chats/asha/messages');
  const before = (await listMessages()).length;
  await write({ 'products/tea/notifications/asha': { createdAt: new Date() } });
  await vi.waitFor(async () => expect(await listMessages()).toHaveLength(before + 1));
});

it('notifies customers about an option only once its product is on sale', async () => {
  const option = 'products/tea/options/green';
  const soldOut = { prodName: 'Green tea', prodPrice: 5, stopWhenNoQty: true, productQty: '0' };
  await write({ 'products/tea': { status: false }, [option]: soldOut });
  await write({ [`${option}/notifications/asha`]: { createdAt: new Date() } });
  const listMessages = async () =>
    (await store.list('chats/asha/messages')).filter(
      message => message.type === 'link' && message.message.startsWith('Green tea'),
    );
  await write({ [option]: { productQty: '5' } });
  await notificationsSent();
  expect(await listMessages()).toEqual([]);
  await write({ 'products/tea': { status: true } });
  await vi.waitFor(async () => expect(await listMessages()).toHaveLength(1));
  await write({ [option]: null });
});

it.each<[string, name: string, others: object, filters: object]>([
  ['no other filter has its old name', 'fit', {}, { fit: ['s', '42'], colour: ['red'] }],
  [
    'its name is that of a built-in property',
    'constructor',
    {},
    { constructor: ['s', '42'], colour: ['red'] },
  ],
  [
    'the sizes of shoes keep the old name',
    'fit',
    { 'features/filters/list/shoes': { name: 'size', values: ['42'] } },
    { size: ['s', '42'], fit: ['s'], colour: ['red'] },
  ],
])("moves the products' values when a filter is renamed and %s", async (_, name, others, expected) => {
  const path = 'features/filters/list/clothes';
  const filters = { size: ['s', '42'], colour: ['red'] };
  const paths = ['products/tea', 'products/tea/options/red'];
  await write({ [path]: { name: 'size', values: ['s', 'm'] }, ...others });
  for (const product of paths) await write({ [product]: { filters } });
  await write({ [path]: { name } });
  for (const product of paths)
    await vi.waitFor(async () => expect((await store.read(product))!.filters).toEqual(expected));
  await write({ 'products/tea': null, 'products/tea/options/red': null });
});

it('keeps the related documents of a deleted product and deactivates its options', async () => {
  const count = async () => (await store.read('analytics/products'))!.count;
  const kept = {
    'products/tea/ratings/asha': { rating: 5 },
    'users/asha/wishlist/1': { productId: 'tea' },
  };
  await write({ ...kept, 'products/tea/options/red': { prodName: 'Red', status: true } });
  const products = (await count())!;
  await write({ 'products/tea': null });
  expect(await count()).toBe(products - 1);
  for (const [path, data] of Object.entries(kept)) expect(await store.read(path)).toMatchObject(data);
  expect(await store.read('products/tea/options/red')).toMatchObject({ prodName: 'Red', status: false });
});
