import type { Query } from '#domain/cloud/query';
import type { Fields } from '../serialization.ts';
import type { LiveQuery } from './live-query.ts';
import { getFieldValue } from './may-match.ts';

/**
 * Indexes one collection's live queries by their first equality filter, so that a write is checked against only the
 * few queries that it can affect rather than, say, every user's order list.
 */
export class QueryIndex {
  /** Queries without a usable equality filter are stored under the field ''. */
  private readonly byField = new Map<string, Map<string, Set<LiveQuery>>>();

  get isEmpty(): boolean {
    return this.byField.size === 0;
  }

  add(live: LiveQuery): void {
    const [field, value] = getBucketKey(live.query);
    const byValue = this.byField.get(field) ?? new Map<string, Set<LiveQuery>>();
    this.byField.set(field, byValue.set(value, (byValue.get(value) ?? new Set()).add(live)));
  }

  remove(live: LiveQuery): void {
    const [field, value] = getBucketKey(live.query);
    const byValue = this.byField.get(field);
    const bucket = byValue?.get(value);
    bucket?.delete(live);
    if (!bucket?.size) byValue?.delete(value);
    if (!byValue?.size) this.byField.delete(field);
  }

  *findCandidates(id: string, fields: Fields): Iterable<LiveQuery> {
    for (const [field, byValue] of this.byField) {
      const value = field && getFieldValue(id, fields, field);
      for (const item of Array.isArray(value) ? value : [value]) yield* byValue.get(toKey(item)) ?? [];
    }
  }
}

function getBucketKey({ where }: Query): [field: string, value: string] {
  const filter = where?.find(([, operator, value]) => ['==', 'has'].includes(operator) && isScalar(value));
  return filter ? [filter[0], toKey(filter[2])] : ['', toKey('')];
}

/** Objects cannot be compared as JSON text, because their keys can come in any order. */
const isScalar = (value: unknown) => typeof value !== 'object' || value === null || value instanceof Date;

const toKey = (value: unknown) => JSON.stringify(value) ?? '';
