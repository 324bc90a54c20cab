const TYPES = ['products', 'categories', 'brands'] as const;
const MAX_IDS = 500;

export interface TaggedItemsLink {
  type: (typeof TYPES)[number];
  ids: readonly string[];
}

/** Parses the page's query parameters, which anyone can edit. A malformed link names no items. */
export function parseTaggedItemsLink(type: string | null, values: string | null): TaggedItemsLink {
  const known = TYPES.find(each => each === type);
  return known ? { type: known, ids: parseIds(values ?? '') } : { type: 'products', ids: [] };
}

function parseIds(json: string): string[] {
  try {
    const ids = [JSON.parse(json) as unknown].flat().filter(id => typeof id === 'string');
    return [...new Set(ids)].filter(id => id && !id.includes('/')).slice(0, MAX_IDS);
  } catch {
    return [];
  }
}
