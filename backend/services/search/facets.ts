import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { DocumentStore } from '#backend/engine/store/store';
import { runForClient } from '#backend/lib/current-client';
import { parseFields, type StoredRow } from '#backend/engine/store/serialization';
import { tokenize } from './tokenizer.ts';

/** A category, subcategory or brand. */
export interface Facet {
  id: string;
  /** The product field that contains this facet's id. */
  field: 'categories' | 'brands';
  /** The facet's name and, for a subcategory, the name of its parent category. */
  names: readonly string[];
  regions: readonly string[];
  words: readonly string[];
}

/**
 * In-memory cache of all categories and brands; there are few enough of them. Products store only their ids, so a
 * changed name or region applies to all products at once.
 */
export class FacetCache {
  private readonly store: DocumentStore;
  private cached?: Promise<readonly Facet[]>;

  constructor(store: DocumentStore) {
    this.store = store;
    store.events.on('committed', documents => {
      if (documents.some(({ collection }) => /^(categories|brands)\b/.test(collection))) delete this.cached;
    });
    store.events.on('missed', () => delete this.cached);
  }

  all(): Promise<readonly Facet[]> {
    // In nobody's turn, because all searches wait for it.
    const pending = (this.cached ??= runForClient(undefined, () => this.load()));
    pending.catch(() => this.cached === pending && delete this.cached);
    return pending;
  }

  private async load(): Promise<readonly Facet[]> {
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
