import type { MediaImage } from '#domain/media/media-image';
import type { Product } from '#domain/product/product';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isAmount, isDate, oneOf, isText } from '#backend/engine/access/validators';
import { canEditProduct } from './products.rules.ts';
import type { Rules } from '#backend/engine/access/rules';

/** media/images/{kind}/{id}: announced by whoever may upload the file. */
const announcedBy = (
  may: (caller: Caller, image: MediaImage, tx: Transaction) => boolean | Promise<boolean>,
) =>
  ({
    create: async (caller, change, tx) =>
      changesAreValid(change, {
        url: oneOf(''),
        size: isAmount,
        uploadedAt: isDate,
        productId: isText,
        optionId: isText,
        categoryId: isText,
      }) && may(caller, change.after, tx),
  }) satisfies Rules<MediaImage>;

const mayChangeProduct = async (caller: Caller, path: string, tx: Transaction) => {
  const product = await tx.read<Product>(path);
  return product !== undefined && canEditProduct(caller, product);
};

export const productImagesRules = announcedBy((caller, { productId }, tx) =>
  mayChangeProduct(caller, `products/${productId}`, tx),
);
export const optionImagesRules = announcedBy((caller, { productId, optionId }, tx) =>
  mayChangeProduct(caller, `products/${productId}/options/${optionId}`, tx),
);
export const categoryImagesRules = announcedBy(caller => hasPermission(caller, 'admin-categories'));
