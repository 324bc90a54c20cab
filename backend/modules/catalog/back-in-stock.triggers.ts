import type { Product } from '#domain/product/product';
import { isSoldOut } from '#domain/product/stock';
import type { BackendContext } from '#backend/context';
import { sendShopMessage } from '../chat/send-shop-message.ts';
import { translate } from '#backend/services/translate';
import { defineJob } from '#backend/engine/store/job';
import { onWrite } from '#backend/engine/store/trigger';

const canBeBought = (product: Product | undefined) =>
  product !== undefined && product.status !== false && !product.inactiveByVendor && !isSoldOut(product);

export const detectRestock = ['products/{id}', 'products/{id}/options/{optionId}'].map(pattern =>
  onWrite<Product>(pattern, async ({ before, after: product, path }, tx) => {
    if (before && !canBeBought(before) && canBeBought(product)) await tx.enqueue('tellWhoWaits', path);
  }),
);

/** Everybody who asked hears of it once, in the conversation with the shop. */
export const notifyBackInStock = defineJob(
  'tellWhoWaits',
  async (path: string, { store }: BackendContext) => {
    const requests = await store.list(`${path}/notifications`);
    for (const { id: uid } of requests)
      await store.transaction(async tx => {
        const request = `${path}/notifications/${uid}`;
        const product = await tx.read<Product>(path);
        if (!canBeBought(product) || !(await tx.read(request))) return;
        const message = await translate('PRODUCT_SERVICE', 'back_in_stock', tx);
        await sendShopMessage(
          uid,
          {
            type: 'link',
            message: message.replace('{{product}}', () => product!.prodName),
            btns: [{ task: 'productView', txt: await translate('SHARED', 'view', tx) }],
            productId: path.split('/')[1]!,
          },
          tx,
        );
        await tx.delete(request);
      });
  },
);
