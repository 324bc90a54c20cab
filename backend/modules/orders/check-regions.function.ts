import { z } from 'zod';
import { getProductPath } from '#domain/cart/product-path';
import { findProductsNotInRegion } from '#domain/region/region-supply';
import { isShopper } from '#backend/engine/access/caller';
import { textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { cartItemsSchema } from './checkout/cart-items.schema.ts';

/** Tells the cart which products cannot be delivered to the customer, because the region there does not have them. */
export const checkRegions = callable({
  name: 'orders-findProductsNotInRegion',
  allow: isShopper,
  input: z.object({
    products: cartItemsSchema,
    address: z
      .object({ pincode: textSchema.optional(), lat: z.number().nullish(), lng: z.number().nullish() })
      .optional(),
    regionId: textSchema.optional(),
  }),
  run: async ({ products, address, regionId: chosenRegion }, { backend: { store } }) => {
    const reader = await store.prefetch(products.filter(({ productId }) => productId).map(getProductPath));
    return findProductsNotInRegion(products, { address, chosenRegion }, reader);
  },
});
