import type { Product } from '#domain/product/product';
import type { Vendor } from '#domain/vendor/vendor';
import type { Backend } from '../backend.ts';
import type { Transaction } from '../documents/transaction.ts';
import { job } from './job.ts';
import { after } from './trigger.ts';

/** Products carry their seller's name, and are off while the seller has closed. */
export const nameSeller = after<Product>('products/{id}', async ({ before, after: product, path }, tx) => {
  if (product && (product.vendorId ?? '') !== (before?.vendorId ?? ''))
    await tx.update(path, await sellersMarks(product.vendorId, tx));
});

export const renameSeller = after<Vendor>(
  'features/multiVendor/vendors/{id}',
  async ({ before, after: vendor, ids: [id] }, tx) => {
    if (before?.name !== vendor?.name || isClosed(before) !== isClosed(vendor))
      await tx.later('markProductsOfSeller', id);
  },
);

export const markProductsOfSeller = job('markProductsOfSeller', async (id: string, { store }: Backend) => {
  const paths = await store.transaction(async tx => [
    ...(await tx.everywhere('products', 'vendorId', id)),
    ...(await tx.everywhere('products/{id}/options', 'vendorId', id)),
  ]);
  for (const path of paths)
    await store.transaction(async tx => {
      if (await tx.read(path)) await tx.update(path, await sellersMarks(id, tx));
    });
});

async function sellersMarks(id: string | undefined, tx: Transaction) {
  const vendor = id ? await tx.read<Vendor>(`features/multiVendor/vendors/${id}`) : undefined;
  return { vendorName: vendor?.name ?? '', inactiveByVendor: isClosed(vendor) };
}

const isClosed = (vendor: Vendor | undefined) => vendor?.activeByVendor === false;
