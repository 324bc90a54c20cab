import { createHash } from 'node:crypto';
import type { Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { currentClient } from '#backend/lib/current-client';
import { FairQueue } from '#backend/lib/fair-queue';
import { TimeSlice } from '#backend/lib/time-slice';
import { byId, type AccessControl } from './access-control.ts';
import { isSignedIn, type Caller } from './caller.ts';
import type { AuthorizedQuery } from '../store/live/live-query.ts';
import { validateCollectionPath, parsePath } from '../store/path.ts';
import { findRows } from '../store/rows.ts';
import type { StoredRow } from '../store/serialization.ts';
import type { DocumentStore } from '../store/store.ts';

/** A document as JSON text, with only the fields that the caller can see. */
export interface ProjectedDocument {
  id: string;
  data: string;
}

/** Guests only browse, page by page. Anyone can be one, so the most expensive queries are for users. */
const MAX_GUEST_ROWS = 1000;
/** Without an index, each of them reads every document of the collection. */
const MAX_GUEST_CONDITIONS = 6;

/**
 * A thousand documents take tens of milliseconds to prepare. The long rests make up for loading, compressing and sending
 * them too, so that long lists leave time for everybody else, also if each is for another address.
 */
const longResults = new FairQueue({
  concurrency: 1,
  perAccount: 1,
  shortTaskMs: 5,
  restFactor: 30,
  veryLongTaskMs: 5,
  sharedRestFactor: 10,
  clock: () => longResultsMs,
});
let longResultsMs = 0;
const MIN_LONG_RESULT_ROWS = 200;

/** Limits the results that an account has in memory while they wait to be prepared and, where they can be long, everybody's. */
const shortLists = new FairQueue({ perAccount: 2 });
const longLists = new FairQueue({ concurrency: 10, perAccount: 2 });

/** The document store with one caller's access rules applied. */
export class GuardedStore {
  private readonly store: DocumentStore;
  private readonly access: AccessControl;
  private readonly caller: Caller;

  constructor(store: DocumentStore, access: AccessControl, caller: Caller) {
    this.store = store;
    this.access = access;
    this.caller = caller;
  }

  /** Returns undefined for a missing document, and for one that the caller may not know about. */
  async read(path: string): Promise<ProjectedDocument | undefined> {
    const { collection, id } = parsePath(path);
    const [found] = await this.runQuery(this.access.authorizeQuery(this.caller, collection, byId(id)));
    return found;
  }

  async list(collection: string, query: Query): Promise<ProjectedDocument[]> {
    const authorized = this.authorizeQuery(collection, query);
    // Without a client, the server loads the home page, which must not wait for the long lists of clients.
    const isShort = (query.limit ?? Infinity) < MIN_LONG_RESULT_ROWS || !currentClient();
    const lists = isShort ? shortLists : longLists;
    return lists.run(collection, async () => {
      // Those who share the address would wait for every list that was left behind.
      if (currentClient()?.isAbandoned?.()) throw new ApiError('unavailable', 'The client has disconnected');
      return this.runQuery(authorized);
    });
  }

  authorizeQuery(collection: string, query: Query): AuthorizedQuery {
    validateCollectionPath(collection);
    const isGuest = !isSignedIn(this.caller);
    if (isGuest && (query.where?.length ?? 0) > MAX_GUEST_CONDITIONS)
      throw new ApiError('invalid', 'Too many conditions');
    const limit = isGuest ? Math.min(query.limit ?? Infinity, MAX_GUEST_ROWS) : query.limit;
    return this.access.authorizeQuery(this.caller, collection, { ...query, ...(limit && { limit }) });
  }

  /** Applies the writes atomically. `writeId` is an idempotency key: a retry after a lost response does nothing. */
  async write(writeId: string, writes: readonly Write[]): Promise<void> {
    const guards = writes.map(write => this.access.writeGuard(this.caller, write));
    this.access.checkBatchSize(writes);
    // Scoped to the user, or one user could make another's write count as a duplicate. Hashed, as it may be any text.
    const key = createHash('sha256').update(`${this.caller.uid}/${writeId}`).digest('base64url');
    return this.store.transaction(async tx => {
      tx.actor = this.caller.uid;
      const paths = writes.map(({ path }) => path);
      const [isDuplicate] = await Promise.all([tx.isDuplicateWrite(key), tx.prefetch(paths)]);
      if (isDuplicate) return;
      for (const [index, write] of writes.entries()) await tx.write(write, guards[index]);
    });
  }

  private async runQuery({
    collection,
    query,
    project: show,
  }: AuthorizedQuery): Promise<ProjectedDocument[]> {
    const rows = await findRows(this.store.database, collection, query);
    const projectRow = ({ id, data }: StoredRow) => {
      const projected = show(id, data);
      return projected === undefined ? [] : [{ id, data: projected }];
    };
    if (rows.length < MIN_LONG_RESULT_ROWS) return rows.flatMap(projectRow);
    return longResults.run(collection, async () => {
      const documents: ProjectedDocument[] = [];
      const slice = new TimeSlice();
      for (const row of rows) {
        if (slice.isOver) await slice.pause();
        documents.push(...projectRow(row));
      }
      longResultsMs += slice.busyMs;
      return documents;
    });
  }
}
