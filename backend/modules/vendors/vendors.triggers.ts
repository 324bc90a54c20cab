import { isDeepStrictEqual } from 'node:util';
import type { Vendor } from '#domain/vendor/vendor';
import type { BackendContext } from '#backend/context';
import type { Transaction } from '#backend/engine/store/transaction';
import { defineJob } from '#backend/engine/store/job';
import { onWrite } from '#backend/engine/store/trigger';

/** Copies the vendor's name and closed state to a product when its vendor changes. */
export const setVendorFields = onWrite('products/{id}', async ({ before, after: product, path }, tx) => {
  if (product && (product.vendorId ?? '') !== (before?.vendorId ?? ''))
    await tx.update(path, await loadVendorFields(product.vendorId, tx));
});

export const onVendorChanged = onWrite(
  'features/multiVendor/vendors/{id}',
  async ({ before, after: vendor, ids: [id] }, tx) => {
    if (!vendor || !isDeepStrictEqual(toVendorFields(before), toVendorFields(vendor)))
      await tx.enqueue('syncVendorProducts', id);
  },
);

export const syncVendorProducts = defineJob('syncVendorProducts', async (id, { store }: BackendContext) => {
  const paths = await store.transaction(async tx => [
    ...(await tx.findInCollectionGroup('products', 'vendorId', id)),
    ...(await tx.findInCollectionGroup('products/{id}/options', 'vendorId', id)),
  ]);
  for (const path of paths)
    await store.transaction(async tx => {
      // The product may have been given to another vendor since it was listed.
      if ((await tx.read(path))?.vendorId === id) await tx.update(path, await loadVendorFields(id, tx, true));
    });
});

/** A vendor without a record was deleted if `hadRecord`. Otherwise the record has not been created yet. */
async function loadVendorFields(id: string | undefined, tx: Transaction, hadRecord = false) {
  const vendor = id ? await tx.read(`features/multiVendor/vendors/${id}`) : undefined;
  return toVendorFields(vendor, hadRecord);
}

/** The products of a vendor who has closed their own store stay in the lists, marked as not available. */
function toVendorFields(vendor: Vendor | undefined, hadRecord = false) {
  const vendorDisabled = vendor ? vendor.active === false : hadRecord;
  const inactiveByVendor = vendorDisabled || vendor?.activeByVendor === false;
  return { vendorName: vendor?.name ?? '', inactiveByVendor, vendorDisabled };
}
