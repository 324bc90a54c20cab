import { isDeepStrictEqual } from 'node:util';
import type { Update } from '#domain/cloud/document-types';
import { fieldOp } from '#domain/cloud/values';
import { imageUrl } from '#domain/product/image';
import type { OptionSummary, Product } from '#domain/product/product';
import { onWrite } from '#backend/engine/store/trigger';

/** Sets a new product's link. The app parses the id from its end, trailing slash included, and adds the host. */
export const setProductLink = onWrite('products/{id}', async ({ before, path, ids: [id] }, tx) => {
  if (!before) await tx.update(path, { dynamicLink: `/product-details/${id}/` });
});

/** Maintains the option summaries on a product, so that its page can show the options before loading them. */
export const summarizeOption = onWrite(
  'products/{id}/options/{optionId}',
  async ({ after: option, ids: [id, optionId] }, tx) => {
    const product = await tx.read(`products/${id}`);
    if (!product) return;
    const existing = product.options ?? [];
    const index = existing.findIndex(summary => summary.optionId === optionId);
    const summaries = option ? [toOptionSummary(optionId!, option)] : [];
    const options = index < 0 ? [...existing, ...summaries] : existing.toSpliced(index, 1, ...summaries);
    await tx.update(`products/${id}`, { options });
  },
);

const toOptionSummary = (optionId: string, { color = {}, coverPic, status }: Product): OptionSummary => ({
  optionId,
  color,
  coverPic: imageUrl(coverPic, COVER_WIDTH_PX),
  ...(status === false && { inactive: true }),
});

const COVER_WIDTH_PX = 400;

const inheritedFields = [
  'vendorId',
  'vendorName',
  'inactiveByVendor',
  'vendorDisabled',
  'approved',
  'categories',
  'brands',
  'rating',
] as const satisfies readonly (keyof Product)[];

/** Passes changes of a product's vendor, approval, categories, brands and rating on to its options. */
export const syncOptions = onWrite('products/{id}', async ({ before, after: product, path }, tx) => {
  if (!before || !product) return;
  const changed = inheritedFields.filter(name => !isDeepStrictEqual(before[name], product[name]));
  if (!changed.length) return;
  const fields: Update<'products/{id}'> = Object.fromEntries(
    changed.map(name => [name, product[name] ?? fieldOp.delete]),
  );
  for (const { id } of await tx.list(`${path}/options`)) await tx.update(`${path}/options/${id}`, fields);
});

/** Deactivates the options of a deleted product. They are kept, like its ratings, but cannot be bought. */
export const deactivateOptions = onWrite('products/{id}', async ({ after: product, path }, tx) => {
  if (product) return;
  for (const { id } of await tx.list(`${path}/options`))
    await tx.update(`${path}/options/${id}`, { status: false });
});
