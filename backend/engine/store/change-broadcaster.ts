import { randomUUID } from 'node:crypto';
import type { EventEmitter } from 'node:events';
import type { Database, SqlSession } from '../database/database.ts';
import { parsePath } from './path.ts';
import { findByRefs } from './rows.ts';
import type { StoreEvents } from './events.ts';
import type { CommittedWrite } from './events.ts';

/** PostgreSQL carries at most 8,000 bytes in a notice. */
const longestNotice = 7900;

/** Tells the other processes on the same database which documents were written, and hears it from them. */
export class ChangeBroadcaster {
  private readonly database: Database;
  /** Everybody hears every notice, the own ones too. */
  private readonly sender = randomUUID();

  constructor(database: Database) {
    this.database = database;
  }

  async publish(session: SqlSession, paths: ReadonlySet<string>): Promise<void> {
    const { pubSub } = this.database;
    if (!pubSub || !paths.size) return;
    await Promise.all([...this.notices(paths)].map(notice => pubSub.publish(session, notice)));
  }

  async listen(events: EventEmitter<StoreEvents>): Promise<void> {
    await this.database.pubSub?.listen(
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

  private async find(paths: readonly string[]): Promise<CommittedWrite[]> {
    const places = paths.map(parsePath);
    const rows = await findByRefs(this.database, places);
    return places.map(place => {
      const row = rows.find(({ collection, id }) => collection === place.collection && id === place.id);
      return { ...place, data: row?.data, version: row?.version ?? 0 };
    });
  }
}
