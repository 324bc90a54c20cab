import { expect, it } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import { openTestStore } from '../testing/open-test-store.ts';

interface Product {
  categories?: unknown;
  sortedAt?: Date;
}

const store = await openTestStore();
const put = (id: string, product: Product) =>
  store.transaction(tx => tx.set(`products/${id}` as AnyPath, product));
const newestIn = async (category: string) => {
  const query = { where: [['categories', 'has', category]], orderBy: ['sortedAt', 'descending'] } as const;
  return (await store.list('products', query)).map(({ id }) => id).join(' ');
};

it('stays in sync when the array or the sort field changes', async () => {
  await put('tea', { categories: ['drinks', 'hot', 'hot'], sortedAt: new Date(1) });
  await put('milk', { categories: ['drinks'], sortedAt: new Date(2) });
  await put('soap', { categories: 'drinks', sortedAt: new Date(3) });
  await put('water', { categories: ['drinks'] });
  await store.transaction(tx =>
    tx.set('offers/1' as AnyPath, { categories: ['drinks'], sortedAt: new Date(4) }),
  );
  expect([await newestIn('drinks'), await newestIn('hot')]).toEqual(['milk tea', 'tea']);

  await store.transaction(async tx => {
    await tx.update('products/tea', { sortedAt: new Date(5) });
    await tx.update('products/water', { sortedAt: new Date(4), categories: ['drinks', 'hot'] });
    await tx.update('products/milk', { categories: ['cold'] });
  });
  expect([await newestIn('drinks'), await newestIn('hot')]).toEqual(['tea water', 'tea water']);

  await store.transaction(tx => tx.delete('products/tea'));
  expect([await newestIn('drinks'), await newestIn('cold')]).toEqual(['water', 'milk']);
});
