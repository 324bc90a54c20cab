import { toWire } from '#domain/cloud/values';
import type { Database } from '#backend/engine/database/database';
import { withoutListTables } from '#backend/engine/database/schema';
import { rebuildSearchIndex } from '#backend/services/search/indexer';
import { wordsFrom } from './words.ts';

export const nameOf = (number: number) => wordsFrom(number, 4).join(' ');

/** Of the size and form that an editor leaves behind: 2,500 in each of 40 categories. */
function product(number: number) {
  const name = nameOf(number);
  const addedAt = new Date(1_700_000_000_000 + ((number * 7919) % 100_000) * 60_000);
  const price = 10 + ((number * 37) % 990);
  const picture = (size: string) =>
    `/files/products/p${number}/images/${(number * 104_729).toString(36)}-${size}.jpg`;
  return {
    prodName: name,
    nameToSearch: name,
    prodDesc: `<p>${wordsFrom(number + 1, 120).join(' ')}</p>`,
    searchKeywords: wordsFrom(number + 200_000, 5),
    prodPrice: price * 1.2,
    discountedPrice: price,
    discount: 16.67,
    productQty: String(number % 50),
    coverPic: { url: picture('org'), mob: picture('mob'), thumb: picture('thumb'), imageId: `i${number}` },
    images: [1, 2, 3].map(image => ({
      imageId: `i${image}`,
      org: picture(`${image}`),
      thumb: picture(`t${image}`),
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
  const atOnce = 2000;
  await database.transaction(session =>
    withoutListTables(session, async () => {
      for (let first = 0; first < count; first += atOnce) {
        const products = Array.from({ length: atOnce }, (_, index) => [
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
