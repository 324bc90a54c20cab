import { expect, it, onTestFinished, vi } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import { startTestServer } from '#backend/testing/start-test-server';
import { deleteUnusedProductImages } from './delete-unused-images.ts';

const { backend } = await startTestServer();
const put = (path: string, data: object) => backend.store.transaction(tx => tx.set(path as AnyPath, data));

/** Uploads an image of a product, which may have been deleted since. Returns its URL. */
async function addImage(productId: string): Promise<string> {
  const [url] = await backend.files.save(`products/${productId}/images`, [
    { name: 'a.png', content: Buffer.from(productId) },
  ]);
  await put(`media/images/products/${productId}`, { url, productId, size: 1, uploadedAt: new Date() });
  return url!;
}

it('deletes the images of a deleted product once nothing has shown them for a month', async () => {
  onTestFinished(() => void vi.useRealTimers());
  const ids = ['offered', 'ordered', 'in a cart', 'in a page', 'in use again', 'unused'];
  const urls = Object.fromEntries(await Promise.all(ids.map(async id => [id, await addImage(id)] as const)));
  const findImages = async () => {
    const images = await Promise.all(
      ids.map(id => backend.files.read(decodeURIComponent(urls[id]!.slice('/files/'.length)))),
    );
    return ids.filter((_, index) => images[index]);
  };
  await put('products/offered', { prodName: 'Tea' });
  await put('orders/o1', { payment: {}, products: [{ img: { url: urls['ordered'] } }] });
  await put('users/asha/cart/c1', { img: { thumb: `https://shop.example${urls['in a cart']}` } });
  await put('pages/about', { text: `<img src="${urls['in a page']}">` });

  await deleteUnusedProductImages(backend);
  expect(await findImages()).toEqual(ids);
  await put('users/asha/cart/c2', { img: { url: urls['in use again'] } });
  for (const days of [1, 30]) {
    vi.setSystemTime(Date.now() + days * 24 * 60 * 60_000);
    await deleteUnusedProductImages(backend);
    expect(await findImages()).toEqual(days === 1 ? ids : ids.filter(id => id !== 'unused'));
  }
  const records = await backend.store.list('media/images/products');
  expect(records.filter(({ id, unusedSince }) => id === 'unused' || unusedSince)).toEqual([]);
});

it('does not lose sight of an image while a customer moves it from a cart to an order', async () => {
  const url = await addImage('moving');
  const line = { img: { url } };
  await put('users/asha/cart/moving', line);
  await backend.store.transaction(async tx => {
    for (let id = 0; id < 300; id++) await tx.set(`help/${id}` as AnyPath, {}); // more than the search reads at once
  });
  const { database } = backend.store;
  const { query } = database;
  onTestFinished(() => void Object.assign(database, { query }));
  let isMoved = false;
  const moveDuringSearch: typeof query = async <Row>(sql: string, values?: readonly unknown[]) => {
    const rows = await query<Row>(sql, values);
    if (!isMoved && sql.includes('regexp_matches')) {
      isMoved = true;
      await backend.store.transaction(async tx => {
        await tx.delete('users/asha/cart/moving');
        await tx.set('a/1' as AnyPath, line); // where the search has already been
      });
    }
    return rows;
  };
  Object.assign(database, { query: moveDuringSearch });
  await deleteUnusedProductImages(backend);
  expect((await backend.store.read('media/images/products/moving'))?.unusedSince).toBeUndefined();
});
