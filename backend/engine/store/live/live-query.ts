import { isDeepStrictEqual } from 'node:util';
import type { Query } from '#domain/cloud/query';
import type { Client } from '#backend/lib/current-client';
import { logger } from '#backend/lib/logger';
import { TimeSlice } from '#backend/lib/time-slice';
import { parseFields, type Fields, type StoredRow } from '../serialization.ts';
import { getFieldValue, mayMatch } from './may-match.ts';
import type { WrittenDocument } from './written-document.ts';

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

interface Subscriber {
  /** Undefined for the server's own subscriptions. */
  client: Client | undefined;
  watchCount: number;
}

/** The current result of a query, and the listeners to notify when it changes. */
export class LiveQuery {
  readonly authorized: AuthorizedQuery;
  readonly listeners = new Set<(update: EncodedUpdate) => void>();
  /** The subscribers by account, including those still waiting for their initial snapshot. The first came first. */
  readonly subscribers = new Map<string, Subscriber>();
  /** What the query and its result take in memory, roughly. */
  bytes = 0;
  /** Writes that may change the result, in the order of their commits. */
  pendingWrites: WrittenDocument[] = [];
  /** The last write that is pending, or that the result reflects. */
  latestPosition = 0;
  /** Whether the result has to be loaded from the database. */
  isStale = true;
  /** Set while the result is being loaded. Later writes are compared with it afterwards. */
  loading?: Promise<void>;
  /** Whether it is loaded until that succeeds. */
  isReloading = false;
  ids: readonly string[] = [];
  /** How long it took to pass updates on to the listeners, in total. */
  deliveryMs = 0;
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

  /**
   * Applies writes in memory and publishes them together. Changes nothing and returns false if a document may have moved,
   * entered or left the result.
   */
  patch(writes: readonly WrittenDocument[]): boolean {
    const patched = new Map<string, CachedDocument>();
    for (const write of writes) {
      const { id, data, version, fields } = write;
      const before = patched.get(id) ?? this.documents.get(id);
      if (before && data && version <= before.version) continue;
      const isCandidate = data !== undefined && mayMatch(this.query, id, fields);
      if (!before && !isCandidate) continue;
      if (!before || !isCandidate || this.getPositionKey(id, () => fields) !== before.positionKey)
        return false;
      const projected = write.projectFor(this.authorized);
      if (!projected) return false;
      patched.set(id, { ...before, version, data: projected });
    }
    const changed = [...patched].flatMap(([id, { data }]) =>
      data === this.documents.get(id)!.data ? [] : [{ id, data }],
    );
    for (const [id, document] of patched) this.documents.set(id, document);
    if (changed.length) this.publish(undefined, changed);
    return true;
  }

  /**
   * Projects fresh rows, and lets other work run meanwhile. `replace` then publishes the result. `findText` returns a row
   * as another query with the same view has projected it.
   */
  async projectRows(
    rows: readonly StoredRow[],
    findText: (row: StoredRow) => string | undefined,
  ): Promise<ReadonlyMap<string, CachedDocument>> {
    const documents = new Map<string, CachedDocument>();
    const slice = new TimeSlice();
    for (const row of rows) {
      const before = this.documents.get(row.id);
      const current = before?.version === row.version ? before : this.projectRow(row, findText(row));
      if (current) documents.set(row.id, current);
      if (slice.isOver) await slice.pause();
    }
    return documents;
  }

  /** Replaces the result and publishes the difference. */
  replace(documents: ReadonlyMap<string, CachedDocument>): void {
    const changed = [...documents].flatMap(([id, { data }]) =>
      data === this.documents.get(id)?.data ? [] : [{ id, data }],
    );
    const ids = [...documents.keys()];
    const moved = !isDeepStrictEqual(ids, this.ids);
    this.ids = ids;
    this.documents = new Map(documents);
    if (moved || changed.length) this.publish(moved ? ids : undefined, changed);
  }

  private projectRow({ id, data, version }: StoredRow, text?: string): CachedDocument | undefined {
    const projected = text ?? this.authorized.project(id, data);
    return projected === undefined
      ? undefined
      : { version, data: projected, positionKey: this.getPositionKey(id, () => parseFields(data)) };
  }

  private publish(
    ids: readonly string[] | undefined,
    changed: readonly { id: string; data: string }[],
  ): void {
    if (!this.listeners.size) return;
    const startedAt = performance.now();
    const update = encodeUpdate(ids, changed);
    for (const listener of this.listeners)
      try {
        listener(update);
      } catch (error) {
        logger.error(`A listener of ${this.authorized.collection} failed:`, error);
      }
    this.deliveryMs += performance.now() - startedAt;
  }

  /** Serializes the sort and range fields, which determine a document's position and which `mayMatch` does not compare. */
  private getPositionKey(id: string, getFields: () => Fields): string {
    const { where = [], orderBy } = this.query;
    const ranges = where.filter(([, operator]) => /[<>]/.test(operator));
    if (!orderBy && !ranges.length) return '';
    const fields = getFields();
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
