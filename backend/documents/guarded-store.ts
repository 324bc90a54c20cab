import type { Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { Refused } from '#domain/cloud/refused';
import { byId, type Access } from './access.ts';
import type { Caller } from './caller.ts';
import type { Question } from './live/live-query.ts';
import { checkCollection, placeOf } from './path.ts';
import { findRow, findRows } from './rows.ts';
import type { Store } from './store.ts';

/** A document as its caller sees it, in JSON text. */
export interface ShownDocument {
  id: string;
  data: string;
}

/** The documents as one caller may read and write them. */
export class GuardedStore {
  private readonly store: Store;
  private readonly access: Access;
  private readonly caller: Caller;

  constructor(store: Store, access: Access, caller: Caller) {
    this.store = store;
    this.access = access;
    this.caller = caller;
  }

  /** Undefined when it is missing; refused when it is there for others only. */
  async read(path: string): Promise<ShownDocument | undefined> {
    const place = placeOf(path);
    const [shown] = await this.ask(this.access.question(this.caller, place.collection, byId(place.id)));
    if (!shown && (await findRow(this.store.database, place)))
      throw new Refused('denied', `${path} is not for you`);
    return shown;
  }

  async list(collection: string, query: Query): Promise<ShownDocument[]> {
    return this.ask(this.question(collection, query));
  }

  question(collection: string, query: Query): Question {
    checkCollection(collection);
    return this.access.question(this.caller, collection, query);
  }

  /** All or nothing. What came with the same id before has happened already, and only its answer got lost. */
  write(writeId: string, writes: readonly Write[]): Promise<void> {
    const judge = this.access.judge(this.caller);
    return this.store.transaction(async tx => {
      if (await tx.isRepeated(writeId)) return;
      for (const write of writes) await tx.write(write, judge);
    });
  }

  private async ask({ collection, query, show }: Question): Promise<ShownDocument[]> {
    const rows = await findRows(this.store.database, collection, query);
    return rows.flatMap(({ id, data }) => {
      const shown = show(id, data);
      return shown === undefined ? [] : [{ id, data: shown }];
    });
  }
}
