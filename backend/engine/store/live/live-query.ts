import { isDeepStrictEqual } from 'node:util';
import type { Query } from '#domain/cloud/query';
import { currentClient, type Client } from '#backend/lib/current-client';
import { logger } from '#backend/lib/logger';
import { parseFields, type Fields, type StoredRow } from '../serialization.ts';
import type { CommittedWrite } from '../events.ts';
import { getFieldValue, mayMatch } from './may-match.ts';

/** A query with the access rules applied. Subscribers with the same query and view share one result. */
export interface AuthorizedQuery {
  collection: string;
  query: Query;
  /** The serialized view, which identifies what the subscriber can see. */
  view: string;
  /** Returns the document's JSON as this view sees it, or undefined if the view cannot see it. */
  project(id: string, data: string): string | undefined;
}

/** The JSON of a `LiveUpdate` after its subscription id. Encoded once for all subscribers of a query. */
export type EncodedUpdate = Buffer;

interface CachedDocument {
  version: number;
  data: string;
  positionKey: string;
}

/** The current result of a query, and the listeners to notify when it changes. */
export class LiveQuery {
  readonly authorized: AuthorizedQuery;
  readonly listeners = new Set<(update: EncodedUpdate) => void>();
  /** Number of subscribers, including those still waiting for their initial snapshot. */
  subscriberCount = 0;
  /** A query that many clients share belongs to the newest one, so that none of them can slow it down for the others. */
  latestClient?: Client;
  /** The account that the memory counts for: the one that opened the query first. */
  readonly owner = currentClient()?.account;
  /** What the query and its result take in memory, roughly. */
  bytes = 0;
  isStale = true;
  refreshing?: Promise<void>;
  ids: readonly string[] = [];
  private documents = new Map<string, CachedDocument>();

  constructor(authorized: AuthorizedQuery) {
    this.authorized = authorized;
  }

  get query(): Query {
    return this.authorized.query;
  }

  /** The documents as this view sees them. */
  get rows(): { id: string; data: string }[] {
    return this.ids.map(id => ({ id, data: this.documents.get(id)!.data }));
  }

  snapshot(): EncodedUpdate {
    return encodeUpdate(this.ids, this.rows, true);
  }

  /** Applies a write in memory. Returns false if the document may have moved, entered or left the result. */
  patch({ id, data, version }: CommittedWrite, fields: Fields): boolean {
    const before = this.documents.get(id);
    if (this.refreshing || !before || !data || !mayMatch(this.query, id, fields)) return false;
    if (this.getPositionKey(id, fields) !== before.positionKey) return false;
    if (version <= before.version) return true;
    const projected = this.authorized.project(id, data);
    if (!projected) return false;
    this.documents.set(id, { ...before, version, data: projected });
    if (projected !== before.data) this.publish(undefined, [{ id, data: projected }]);
    return true;
  }

  /** Replaces the result with fresh rows and publishes the difference. */
  replace(rows: readonly StoredRow[]): void {
    const documents = new Map<string, CachedDocument>();
    const changed: { id: string; data: string }[] = [];
    for (const row of rows) {
      const before = this.documents.get(row.id);
      const current = before?.version === row.version ? before : this.projectRow(row);
      if (!current) continue;
      documents.set(row.id, current);
      if (current.data !== before?.data) changed.push({ id: row.id, data: current.data });
    }
    const ids = [...documents.keys()];
    const moved = !isDeepStrictEqual(ids, this.ids);
    this.ids = ids;
    this.documents = documents;
    if (moved || changed.length) this.publish(moved ? ids : undefined, changed);
  }

  private projectRow({ id, data, version }: StoredRow): CachedDocument | undefined {
    const projected = this.authorized.project(id, data);
    return projected === undefined
      ? undefined
      : { version, data: projected, positionKey: this.getPositionKey(id, parseFields(data)) };
  }

  private publish(
    ids: readonly string[] | undefined,
    changed: readonly { id: string; data: string }[],
  ): void {
    if (!this.listeners.size) return;
    const update = encodeUpdate(ids, changed);
    for (const listener of this.listeners)
      try {
        listener(update);
      } catch (error) {
        logger.error(`A listener of ${this.authorized.collection} failed:`, error);
      }
  }

  /** Serializes the sort and range fields, which determine a document's position and which `mayMatch` does not compare. */
  private getPositionKey(id: string, fields: Fields): string {
    const { where = [], orderBy } = this.query;
    const ranges = where.filter(([, operator]) => /[<>]/.test(operator));
    return JSON.stringify([orderBy, ...ranges].map(part => part && getFieldValue(id, fields, part[0])));
  }
}

function encodeUpdate(
  ids: readonly string[] | undefined,
  documents: readonly { id: string; data: string }[],
  isSnapshot = false,
): EncodedUpdate {
  const docs = documents.map(({ id, data }) => `${JSON.stringify(id)}:${data}`).join();
  const list = ids ? `"ids":${JSON.stringify(ids)},` : '';
  return Buffer.from(`${list}"docs":{${docs}}${isSnapshot ? ',"whole":true' : ''}}`);
}

/** Sent to a subscriber who has lost access to the query. */
export const emptySnapshot = encodeUpdate([], [], true);
