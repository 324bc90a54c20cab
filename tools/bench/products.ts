import { toWire } from '#domain/cloud/values';
import type { Database } from '#backend/engine/database/database';
import { withoutListTables } from '#backend/engine/database/schema';
import { rebuildSearchIndex } from '#backend/services/search/indexer';
import { generateWords } from './words.ts';

export const productName = (number: number) => generateWords(number, 4).join(' ');

/** A product of realistic size and shape. 100,000 of them put 2,500 in each of 40 categories. */
function product(number: number) {
  const name = productName(number);
  const addedAt = new Date(1_700_000_000_000 + ((number * 7919) % 100_000) * 60_000);
  const price = 10 + ((number * 37) % 990);
  const imageUrl = (size: string) =>
    `/files/products/p${number}/images/${(number * 104_729).toString(36)}-${size}.jpg`;
  return {
    prodName: name,
    nameToSearch: name,
    prodDesc: `<p>${generateWords(number + 1, 120).join(' ')}</p>`,
    searchKeywords: generateWords(number + 200_000, 5),
    prodPrice: price * 1.2,
    discountedPrice: price,
    discount: 16.67,
    productQty: String(number % 50),
    coverPic: { url: imageUrl('org'), mob: imageUrl('mob'), thumb: imageUrl('thumb'), imageId: `i${number}` },
    images: [1, 2, 3].map(image => ({
      imageId: `i${image}`,
      org: imageUrl(`${image}`),
      thumb: imageUrl(`t${image}`),
    })),
    categories: [`category${number % 40}`, `subcategory${number % 400}`],
    brands: [`brand${number % 200}`],
    vendorId: '',
    status: number % 20 !== 0,
    deal: {
      isAllowed: false,
      discount: 0,
      start: { date: null, time: null },
      end: { date: null, time: null },
    },
    createdAt: addedAt,
    sortedAt: addedAt,
  };
}

export async function seedProducts(database: Database, count: number): Promise<void> {
  const batchSize = 2000;
  await database.transaction(session =>
    withoutListTables(session, async () => {
      for (let first = 0; first < count; first += batchSize) {
        const products = Array.from({ length: batchSize }, (_, index) => [
          `p${first + index}`,
          product(first + index),
        ]);
        await session.query(
          `insert into document
             select 'products', pair->>0, pair->1, nextval('version') from jsonb_array_elements($1::jsonb) pair`,
          [JSON.stringify(toWire(products))],
        );
      }
    }),
  );
  await database.transaction(rebuildSearchIndex);
  await database.query('vacuum analyze');
}
