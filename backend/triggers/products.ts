import { addressOf } from '#domain/product/picture';
import type { OptionSummary, Product } from '#domain/product/product';
import type { Backend } from '../backend.ts';
import { empty } from './empty.ts';
import { job } from './job.ts';
import { after } from './trigger.ts';

/** The app reads the product out of the link's end, slash included. Phones know where the shop is. */
export const linkProduct = after<Product>('products/{id}', async ({ before, path, ids: [id] }, tx) => {
  if (!before) await tx.update(path, { dynamicLink: `/product-details/${id}/` });
});

/** The product's page shows its options before it has read any of them. */
export const summarizeOption = after<Product>(
  'products/{id}/options/{optionId}',
  async ({ after: option, ids: [id, optionId] }, tx) => {
    const product = await tx.read<Product>(`products/${id}`);
    if (!product) return;
    const known = product.options ?? [];
    const place = known.findIndex(summary => summary.optionId === optionId);
    const summaries = option ? [summaryOf(optionId!, option)] : [];
    const options = place < 0 ? [...known, ...summaries] : known.toSpliced(place, 1, ...summaries);
    await tx.update(`products/${id}`, { options });
  },
);

const summaryOf = (optionId: string, { color = {}, coverPic }: Product): OptionSummary => ({
  optionId,
  color,
  coverPic: addressOf(coverPic, phoneWidth),
});

const phoneWidth = 400;

export const cleanUpAfterProduct = after<Product>(
  'products/{id}',
  async ({ after: product, ids: [id] }, tx) => {
    if (!product) await tx.later('forgetProduct', id);
  },
);

/** Its pictures stay: orders show them. */
export const forgetProduct = job('forgetProduct', async (id: string, { store }: Backend) => {
  const product = `products/${id}`;
  if (await store.read(product)) return; // it was brought back
  for (const option of await store.list(`${product}/options`))
    await empty(`${product}/options/${option.id}/notifications`, {}, store);
  for (const name of ['options', 'notifications', 'ratings', 'sections'])
    await empty(`${product}/${name}`, {}, store);
  return async tx => {
    for (const heart of await tx.everywhere('users/{uid}/wishlist', 'productId', id)) await tx.delete(heart);
  };
});
