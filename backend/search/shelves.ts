import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { Store } from '../documents/store.ts';
import { fieldsIn, type StoredRow } from '../documents/stored.ts';
import { wordsIn } from './words.ts';

/** A category, subcategory or brand. */
export interface Shelf {
  id: string;
  /** Products hold its id in this field. */
  field: 'categories' | 'brands';
  /** Of a subcategory, its category's name as well. */
  names: readonly string[];
  regions: readonly string[];
  words: readonly string[];
}

/**
 * Products keep the ids of their categories and brands alone, so that a new name or region holds for all of them at
 * once. There are few enough of both to have them at hand.
 */
export class Shelves {
  private readonly store: Store;
  private known?: Promise<readonly Shelf[]>;

  constructor(store: Store) {
    this.store = store;
    store.events.on('written', documents => {
      if (documents.some(({ collection }) => /^(categories|brands)\b/.test(collection))) delete this.known;
    });
    store.events.on('missed', () => delete this.known);
  }

  all(): Promise<readonly Shelf[]> {
    const reading = (this.known ??= this.read());
    reading.catch(() => this.known === reading && delete this.known);
    return reading;
  }

  private async read(): Promise<readonly Shelf[]> {
    const rows = await this.store.database.query<StoredRow & { collection: string }>(
      `select collection, id, data from document
         where collection in ('brands', 'categories') or (collection > 'categories/' and collection < 'categories0')`,
    );
    const records = rows.map(({ collection, id, data }) => ({
      collection,
      id,
      ...(fieldsIn(data) as Partial<Category & Brand & Subcategory>),
    }));
    return records.map(({ collection, id, name, regionId }) => {
      const parentId = collection.split('/')[1];
      const parent = records.find(record => record.collection === 'categories' && record.id === parentId);
      const names = [name, parent?.name].filter(name => name !== undefined);
      return {
        id,
        field: collection === 'brands' ? 'brands' : 'categories',
        names,
        regions: parent?.regionId ?? regionId ?? [],
        words: wordsIn(names.join(' ')),
      };
    });
  }
}
