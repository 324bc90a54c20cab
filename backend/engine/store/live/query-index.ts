import type { Query } from '#domain/cloud/query';
import type { Fields } from '../serialization.ts';
import type { LiveQuery } from './live-query.ts';
import { fieldOf } from './may-match.ts';

/**
 * The live queries of one collection, sorted by the first value that their documents must have. A written document
 * then meets only the few that it may concern, and not everybody's own orders.
 */
export class QueryIndex {
  /** Queries that ask for no certain value stand under the field ''. */
  private readonly byField = new Map<string, Map<string, Set<LiveQuery>>>();

  get isEmpty(): boolean {
    return this.byField.size === 0;
  }

  add(live: LiveQuery): void {
    const [field, value] = bucketOf(live.query);
    const byValue = this.byField.get(field) ?? new Map<string, Set<LiveQuery>>();
    this.byField.set(field, byValue.set(value, (byValue.get(value) ?? new Set()).add(live)));
  }

  remove(live: LiveQuery): void {
    const [field, value] = bucketOf(live.query);
    const byValue = this.byField.get(field);
    const bucket = byValue?.get(value);
    bucket?.delete(live);
    if (!bucket?.size) byValue?.delete(value);
    if (!byValue?.size) this.byField.delete(field);
  }

  *candidatesFor(id: string, fields: Fields): Iterable<LiveQuery> {
    for (const [field, byValue] of this.byField) {
      const value = field && fieldOf(id, fields, field);
      for (const one of Array.isArray(value) ? value : [value]) yield* byValue.get(textOf(one)) ?? [];
    }
  }
}

function bucketOf({ where }: Query): [field: string, value: string] {
  const filter = where?.find(([, comparison, value]) => ['==', 'has'].includes(comparison) && isPlain(value));
  return filter ? [filter[0], textOf(filter[2])] : ['', textOf('')];
}

/** The parts of others may come in any order, so that their texts cannot be compared. */
const isPlain = (value: unknown) => typeof value !== 'object' || value === null || value instanceof Date;

const textOf = (value: unknown) => JSON.stringify(value) ?? '';
