/*
 * Passes the paths of written documents on to other processes, and turns the paths heard from them
 * into `written` events. Telling goes through the writer's session, so a notice leaves only when
 * that transaction is kept. A notice carries paths without data, hence the listener looks the
 * documents up again. Where this fails, or notices may have been lost, `missed` is emitted
 * instead.
 */
import { randomUUID } from 'node:crypto';
import type { EventEmitter } from 'node:events';
import type { Database, Session } from './database/database.ts';
import { placeOf } from './path.ts';
import { findPlaces } from './rows.ts';
import type { StoreEvents } from './store.ts';
import type { Written } from './transaction.ts';

/** PostgreSQL carries at most 8,000 bytes in a notice. */
const longestNotice = 7900;

/** Tells the other processes on the same database which documents were written, and hears it from them. */
export class NeighbourNews {
  private readonly database: Database;
  /** Everybody hears every notice, the own ones too. */
  private readonly sender = randomUUID();

  constructor(database: Database) {
    this.database = database;
  }

  async tell(session: Session, paths: Iterable<string>): Promise<void> {
    if (!this.database.neighbours) return;
    for (const notice of this.notices(paths)) await this.database.neighbours.tell(session, notice);
  }

  async listen(events: EventEmitter<StoreEvents>): Promise<void> {
    await this.database.neighbours?.listen(
      notice => {
        const [sender, ...paths] = JSON.parse(notice) as [string, ...string[]];
        if (sender === this.sender) return;
        this.find(paths).then(
          written => events.emit('written', written),
          () => events.emit('missed'),
        );
      },
      () => events.emit('missed'),
    );
  }

  /**
   * Each notice stays an open JSON array until the next path would make it too long. The closing
   * bracket is not measured: 7,900 bytes become 7,901, still below 8,000. Without paths, one
   * notice with just the sender comes out.
   */
  private *notices(paths: Iterable<string>): Iterable<string> {
    let notice = JSON.stringify([this.sender]).slice(0, -1);
    for (const path of paths) {
      const more = ',' + JSON.stringify(path);
      if (Buffer.byteLength(notice + more) > longestNotice) {
        yield `${notice}]`;
        notice = JSON.stringify([this.sender]).slice(0, -1);
      }
      notice += more;
    }
    yield `${notice}]`;
  }

  private async find(paths: readonly string[]): Promise<Written[]> {
    const places = paths.map(placeOf);
    const rows = await findPlaces(this.database, places);
    return places.map(place => {
      const row = rows.find(({ collection, id }) => collection === place.collection && id === place.id);
      // A path without a row was deleted: it is passed on with version 0 and no data.
      return { ...place, data: row?.data, version: row?.version ?? 0 };
    });
  }
}
