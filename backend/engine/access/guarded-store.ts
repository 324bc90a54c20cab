import type { Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { byId, type AccessControl } from './access-control.ts';
import type { Caller } from './caller.ts';
import type { AuthorizedQuery } from '../store/live/live-query.ts';
import { validateCollectionPath, parsePath } from '../store/path.ts';
import { findRow, findRows } from '../store/rows.ts';
import type { DocumentStore } from '../store/store.ts';

/** A document as its caller sees it, in JSON text. */
export interface ProjectedDocument {
  id: string;
  data: string;
}

/** The documents as one caller may read and write them. */
export class GuardedStore {
  private readonly store: DocumentStore;
  private readonly access: AccessControl;
  private readonly caller: Caller;

  constructor(store: DocumentStore, access: AccessControl, caller: Caller) {
    this.store = store;
    this.access = access;
    this.caller = caller;
  }

  /** Undefined when it is missing; refused when it is there for others only. */
  async read(path: string): Promise<ProjectedDocument | undefined> {
    const place = parsePath(path);
    const [shown] = await this.ask(this.access.authorizeQuery(this.caller, place.collection, byId(place.id)));
    if (!shown && (await findRow(this.store.database, place)))
      throw new ApiError('denied', `${path} is not for you`);
    return shown;
  }

  async list(collection: string, query: Query): Promise<ProjectedDocument[]> {
    return this.ask(this.question(collection, query));
  }

  question(collection: string, query: Query): AuthorizedQuery {
    validateCollectionPath(collection);
    return this.access.authorizeQuery(this.caller, collection, query);
  }

  /** All or nothing. What came with the same id before has happened already, and only its answer got lost. */
  write(writeId: string, writes: readonly Write[]): Promise<void> {
    const judge = this.access.writeGuard(this.caller);
    return this.store.transaction(async tx => {
      const paths = writes.map(({ path }) => path);
      const [isDuplicate] = await Promise.all([tx.isDuplicateWrite(writeId), tx.prefetch(paths)]);
      if (isDuplicate) return;
      for (const write of writes) await tx.write(write, judge);
    });
  }

  private async ask({ collection, query, show }: AuthorizedQuery): Promise<ProjectedDocument[]> {
    const rows = await findRows(this.store.database, collection, query);
    return rows.flatMap(({ id, data }) => {
      const shown = show(id, data);
      return shown === undefined ? [] : [{ id, data: shown }];
    });
  }
}
