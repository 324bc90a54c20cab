import { imageUrl } from '#domain/product/image';
import type { OptionSummary, Product } from '#domain/product/product';
import { onWrite } from '#backend/engine/store/trigger';

/** The app reads the product out of the link's end, slash included. Phones know where the shop is. */
export const setProductLink = onWrite<Product>('products/{id}', async ({ before, path, ids: [id] }, tx) => {
  if (!before) await tx.update(path, { dynamicLink: `/product-details/${id}/` });
});

/** The product's page shows its options before it has read any of them. */
export const summarizeOption = onWrite<Product>(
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
  coverPic: imageUrl(coverPic, phoneWidth),
});

const phoneWidth = 400;

/** They stay in the shop's books, as the product's ratings do, but nobody can buy them without it. */
export const deactivateOptions = onWrite<Product>('products/{id}', async ({ after: product, path }, tx) => {
  if (product) return;
  for (const { id } of await tx.list(`${path}/options`))
    await tx.update(`${path}/options/${id}`, { status: false });
});
