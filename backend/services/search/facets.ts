import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { DocumentStore } from '#backend/engine/store/store';
import { parseFields, type StoredRow } from '#backend/engine/store/serialization';
import { tokenize } from './tokenizer.ts';

/** A category, subcategory or brand. */
export interface Facet {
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
export class FacetCache {
  private readonly store: DocumentStore;
  private known?: Promise<readonly Facet[]>;

  constructor(store: DocumentStore) {
    this.store = store;
    store.events.on('written', documents => {
      if (documents.some(({ collection }) => /^(categories|brands)\b/.test(collection))) delete this.known;
    });
    store.events.on('missed', () => delete this.known);
  }

  all(): Promise<readonly Facet[]> {
    const reading = (this.known ??= this.read());
    reading.catch(() => this.known === reading && delete this.known);
    return reading;
  }

  private async read(): Promise<readonly Facet[]> {
    const rows = await this.store.database.query<StoredRow & { collection: string }>(
      `select collection, id, data from document
         where collection in ('brands', 'categories') or (collection > 'categories/' and collection < 'categories0')`,
    );
    const records = rows.map(({ collection, id, data }) => ({
      collection,
      id,
      ...(parseFields(data) as Partial<Category & Brand & Subcategory>),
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
        words: tokenize(names.join(' ')),
      };
    });
  }
}
