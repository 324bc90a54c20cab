/** Returns the first id of a link's "values", a JSON list. Undefined unless it is a plain document id. */
export function parsePageId(values: string | null): string | undefined {
  try {
    const ids: unknown = JSON.parse(values ?? '');
    const id: unknown = Array.isArray(ids) ? ids[0] : undefined;
    return typeof id === 'string' && /^[^/]+$/.test(id) ? id : undefined;
  } catch {
    return undefined;
  }
}
