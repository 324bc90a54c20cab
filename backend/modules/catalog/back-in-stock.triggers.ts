import type { ProductPath } from '#domain/cart/product-path';
import { isOnSale, isOrderable } from '#domain/product/listing';
import type { Product } from '#domain/product/product';
import { isSoldOut } from '#domain/product/stock';
import type { BackendContext } from '#backend/context';
import { sendShopMessage } from '../chat/send-shop-message.ts';
import { fillLabel, translateFor } from '#backend/services/translate';
import { defineJob } from '#backend/engine/store/job';
import { onWrite } from '#backend/engine/store/trigger';
import { findRequestedProduct } from './stock-requests.rules.ts';

const isPurchasable = (product: Product | undefined) => isOrderable(product) && !isSoldOut(product);

export const detectRestock = [
  ...(['products/{id}', 'products/{id}/options/{optionId}'] as const).map(pattern =>
    onWrite(pattern, async ({ before, after: product, path }, tx) => {
      if (before && !isPurchasable(before) && isPurchasable(product))
        await tx.enqueue('notifyBackInStock', path);
    }),
  ),
  // Options that were restocked while their product was off sale become available with it.
  onWrite('products/{id}', async ({ before, after: product, path }, tx) => {
    if (!before || isOnSale(before) || !isOnSale(product)) return;
    for (const { id } of await tx.list(`${path}/options`))
      await tx.enqueue('notifyBackInStock', `${path}/options/${id}`);
  }),
  // The page on which the customer asked can be older than the restock.
  ...(
    ['products/{id}/notifications/{uid}', 'products/{id}/options/{optionId}/notifications/{uid}'] as const
  ).map(pattern =>
    onWrite(pattern, async ({ after, path }, tx) => {
      const productPath = findRequestedProduct(path);
      if (after && isPurchasable(await tx.read(productPath)))
        await tx.enqueue('notifyBackInStock', productPath);
    }),
  ),
];

/** Sends one chat message to each customer who asked to be notified, and deletes their request. */
export const notifyBackInStock = defineJob('notifyBackInStock', async (path, { store }: BackendContext) => {
  const basePath = path.split('/', 2).join('/') as ProductPath;
  const requests = await store.list(`${path}/notifications`);
  for (const { id: uid } of requests)
    await store.transaction(async tx => {
      const requestPath = `${path}/notifications/${uid}`;
      const [baseProduct, product] = [await tx.read(basePath), await tx.read(path)];
      if (!isOnSale(baseProduct) || !isPurchasable(product) || !(await tx.read(requestPath))) return;
      const message = await translateFor(uid, 'PRODUCT_SERVICE', 'back_in_stock', tx);
      await sendShopMessage(
        uid,
        {
          type: 'link',
          message: fillLabel(message, { product: product!.prodName }),
          btns: [{ task: 'productView', txt: await translateFor(uid, 'SHARED', 'view', tx) }],
          productId: path.split('/')[1]!,
        },
        tx,
      );
      await tx.delete(requestPath);
    });
});
