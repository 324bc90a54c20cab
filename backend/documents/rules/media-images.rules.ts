import type { MediaImage } from '#domain/media/media-image';
import type { Product } from '#domain/product/product';
import { mayUse, type Caller } from '../caller.ts';
import type { Transaction } from '../transaction.ts';
import { changesFit } from './fields.ts';
import { amount, moment, oneOf, text } from './forms.ts';
import { mayChange } from './products.rules.ts';
import type { Rules } from './rules.ts';

/** media/images/{kind}/{id}: announced by whoever may upload the file. */
const announcedBy = (
  may: (caller: Caller, image: MediaImage, tx: Transaction) => boolean | Promise<boolean>,
) =>
  ({
    create: async (caller, change, tx) =>
      changesFit(change, {
        url: oneOf(''),
        size: amount,
        uploadedAt: moment,
        productId: text,
        optionId: text,
        categoryId: text,
      }) && may(caller, change.after, tx),
  }) satisfies Rules<MediaImage>;

const mayChangeProduct = async (caller: Caller, path: string, tx: Transaction) => {
  const product = await tx.read<Product>(path);
  return product !== undefined && mayChange(caller, product);
};

export const productImagesRules = announcedBy((caller, { productId }, tx) =>
  mayChangeProduct(caller, `products/${productId}`, tx),
);
export const optionImagesRules = announcedBy((caller, { productId, optionId }, tx) =>
  mayChangeProduct(caller, `products/${productId}/options/${optionId}`, tx),
);
export const categoryImagesRules = announcedBy(caller => mayUse(caller, 'admin-categories'));
