import { createHash } from 'node:crypto';
import type { Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { byId, type AccessControl } from './access-control.ts';
import { isSignedIn, type Caller } from './caller.ts';
import type { AuthorizedQuery } from '../store/live/live-query.ts';
import { validateCollectionPath, parsePath } from '../store/path.ts';
import { findRow, findRows } from '../store/rows.ts';
import type { DocumentStore } from '../store/store.ts';

/** A document as JSON text, with only the fields that the caller can see. */
export interface ProjectedDocument {
  id: string;
  data: string;
}

/** Guests only browse, page by page. Anyone can be one, so the most expensive queries are for users. */
const MAX_GUEST_ROWS = 1000;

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

  /** Returns undefined for a missing document. Throws 'denied' if it exists but the caller cannot read it. */
  async read(path: string): Promise<ProjectedDocument | undefined> {
    const ref = parsePath(path);
    const [projected] = await this.runQuery(
      this.access.authorizeQuery(this.caller, ref.collection, byId(ref.id)),
    );
    if (!projected && (await findRow(this.store.database, ref)))
      throw new ApiError('denied', `Access to ${path} is denied`);
    return projected;
  }

  async list(collection: string, query: Query): Promise<ProjectedDocument[]> {
    return this.runQuery(this.authorizeQuery(collection, query));
  }

  authorizeQuery(collection: string, query: Query): AuthorizedQuery {
    validateCollectionPath(collection);
    const limit = isSignedIn(this.caller) ? query.limit : Math.min(query.limit ?? Infinity, MAX_GUEST_ROWS);
    return this.access.authorizeQuery(this.caller, collection, { ...query, ...(limit && { limit }) });
  }

  /** Applies the writes atomically. `writeId` is an idempotency key: a retry after a lost response does nothing. */
  async write(writeId: string, writes: readonly Write[]): Promise<void> {
    const guards = writes.map(write => this.access.writeGuard(this.caller, write));
    // Scoped to the user, or one user could make another's write count as a duplicate. Hashed, as it may be any text.
    const key = createHash('sha256').update(`${this.caller.uid}/${writeId}`).digest('base64url');
    return this.store.transaction(async tx => {
      tx.actor = this.caller.uid;
      const paths = writes.map(({ path }) => path);
      const [isDuplicate] = await Promise.all([tx.isDuplicateWrite(key), tx.prefetch(paths)]);
      if (isDuplicate) return;
      const createCounts = new Map<string, number>();
      for (const [index, write] of writes.entries())
        await tx.write(write, async (change, tx) => {
          if (!change.before && change.after) this.countCreate(write.path, createCounts);
          await guards[index]!(change, tx);
        });
    });
  }

  private countCreate(path: string, counts: Map<string, number>): void {
    const { collection } = parsePath(path);
    const count = (counts.get(collection) ?? 0) + 1;
    counts.set(collection, count);
    if (count > this.access.maxCreatesPerBatch(path))
      throw new ApiError('too-many', 'Too many new documents in one write');
  }

  private async runQuery({
    collection,
    query,
    project: show,
  }: AuthorizedQuery): Promise<ProjectedDocument[]> {
    const rows = await findRows(this.store.database, collection, query);
    return rows.flatMap(({ id, data }) => {
      const projected = show(id, data);
      return projected === undefined ? [] : [{ id, data: projected }];
    });
  }
}
