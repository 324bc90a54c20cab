import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { needsPincode } from '#domain/delivery/needs-pincode';
import { awaitsPrice } from '#domain/order/order-balance';
import {
  calculatePriceDetails,
  findUnderpricedLine,
  MAX_RESALE_PRICE,
  type OrderResale,
} from '#domain/order/resale';
import { isShopper } from '#backend/engine/access/caller';
import { idSchema, textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { readOwnOrder } from './read-own-order.ts';

const required = textSchema.min(1);
const partySchema = z.object({ name: required, gstNo: textSchema });
const addressSchema = z.object({
  complete: required,
  pincode: textSchema,
  city: required,
  // Both are empty in a shop without a list of states.
  state: textSchema,
  stateCode: textSchema,
});

/** Stores a reseller's resale record on their order, once. Purchase prices and tax come from the order. */
export const saveResaleData = callable({
  name: 'orders-saveResaleData',
  allow: isShopper,
  input: z.object({
    orderId: idSchema,
    reseller: partySchema,
    customer: partySchema.extend({ address: addressSchema }),
    prices: z.array(z.number().min(0).max(MAX_RESALE_PRICE)).max(1000),
  }),
  run: async ({ orderId: orderDocId, reseller, customer, prices }, { caller, backend }) => {
    const environment = await backend.environment();
    if (!customer.address.pincode && (await needsPincode(backend.store, environment)))
      throw new ApiError('invalid', 'The address needs a pincode');
    await backend.store.transaction(async tx => {
      const user = await tx.read(`users/${caller.uid}`);
      if (!environment.resellingFeature || user?.subRole !== 'reseller')
        throw new ApiError('denied', 'Only resellers can record a resale');
      const resold = await readOwnOrder(orderDocId, caller.uid, tx);
      const { products, resale: stored } = resold;
      if (stored) {
        const storedPrices = stored.order.products.map(({ resaleAt }) => resaleAt);
        if (isDeepStrictEqual([stored.reseller, stored.customer, storedPrices], [reseller, customer, prices]))
          return;
        throw new ApiError('conflict', 'The order already has a resale record');
      }
      if (awaitsPrice(resold)) throw new ApiError('conflict', 'The quotation has no prices yet');
      const amounts = calculatePriceDetails(products, prices);
      if (prices.length !== products.length || findUnderpricedLine(amounts) >= 0)
        throw new ApiError('invalid', 'Every line needs a price that is not below its purchase price');
      const order = { ...amounts, createdAt: tx.now, invoice: { status: '', url: '' } };
      await tx.update(`orders/${orderDocId}`, {
        resale: { reseller, customer, order } satisfies OrderResale,
      });
    });
    return { success: true };
  },
});
