import type { Product } from '#domain/product/product';
import { isSoldOut } from '#domain/product/stock';
import type { Backend } from '../backend.ts';
import { writeTo } from '../chats/write-to.ts';
import { shopLabel } from '../labels/shop-label.ts';
import { job } from './job.ts';
import { after } from './trigger.ts';

const canBeBought = (product: Product | undefined) =>
  product !== undefined && product.status !== false && !product.inactiveByVendor && !isSoldOut(product);

export const noticeNewStock = ['products/{id}', 'products/{id}/options/{optionId}'].map(pattern =>
  after<Product>(pattern, async ({ before, after: product, path }, tx) => {
    if (before && !canBeBought(before) && canBeBought(product)) await tx.later('tellWhoWaits', path);
  }),
);

/** Everybody who asked hears of it once, in the conversation with the shop. */
export const tellWhoWaits = job('tellWhoWaits', async (path: string, { store }: Backend) => {
  const requests = await store.list(`${path}/notifications`);
  for (const { id: uid } of requests)
    await store.transaction(async tx => {
      const request = `${path}/notifications/${uid}`;
      const product = await tx.read<Product>(path);
      if (!canBeBought(product) || !(await tx.read(request))) return;
      const message = await shopLabel('PRODUCT_SERVICE', 'back_in_stock', tx);
      await writeTo(
        uid,
        {
          type: 'link',
          message: message.replace('{{product}}', () => product!.prodName),
          btns: [{ task: 'productView', txt: await shopLabel('SHARED', 'view', tx) }],
          productId: path.split('/')[1]!,
        },
        tx,
      );
      await tx.delete(request);
    });
});
