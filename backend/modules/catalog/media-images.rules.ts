import type { ProductPath } from '#domain/cart/product-path';
import type { MediaImage } from '#domain/media/media-image';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isAmount, isDate, oneOf, isText } from '#backend/engine/access/validators';
import { canEditProduct } from './products.rules.ts';
import type { Rules } from '#backend/engine/access/rules';

const validators = {
  url: oneOf(''),
  size: isAmount,
  uploadedAt: isDate,
  productId: isText,
  optionId: isText,
  categoryId: isText,
};

/** media/images/{kind}/{id}: created before the upload, by a caller who is allowed to upload the file. */
const mediaImageRules = (
  canUpload: (caller: Caller, image: MediaImage, tx: Transaction) => boolean | Promise<boolean>,
) =>
  ({
    create: async (caller, change, tx) =>
      changesAreValid(change, validators) && canUpload(caller, change.after, tx),
    // The retry of a failed upload writes the document again.
    update: async (caller, change, tx) =>
      (await canUpload(caller, change.before, tx)) &&
      changesAreValid(change, validators) &&
      canUpload(caller, change.after, tx),
  }) satisfies Rules<MediaImage>;

const canEditProductAt = async (caller: Caller, path: ProductPath, tx: Transaction) => {
  const product = await tx.read(path);
  return product !== undefined && canEditProduct(caller, product);
};

export const productImagesRules = mediaImageRules(
  (caller, { productId }, tx) =>
    productId !== undefined && canEditProductAt(caller, `products/${productId}`, tx),
);
export const optionImagesRules = mediaImageRules(
  (caller, { productId, optionId }, tx) =>
    productId !== undefined &&
    optionId !== undefined &&
    canEditProductAt(caller, `products/${productId}/options/${optionId}`, tx),
);
export const categoryImagesRules = mediaImageRules(caller => hasPermission(caller, 'admin-categories'));
