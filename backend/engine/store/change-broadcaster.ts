import { randomUUID } from 'node:crypto';
import type { EventEmitter } from 'node:events';
import type { Database, SqlSession } from '../database/database.ts';
import { parsePath } from './path.ts';
import { findByRefs } from './rows.ts';
import type { CommittedWrite, StoreEvents } from './events.ts';

/** PostgreSQL limits a NOTIFY payload to 8,000 bytes. */
const MAX_PAYLOAD_BYTES = 7900;

/** Publishes the paths of written documents to the other instances, and emits their writes as store events. */
export class ChangeBroadcaster {
  private readonly database: Database;
  /** Identifies this instance, which also receives its own notifications. */
  private readonly sender = randomUUID();

  constructor(database: Database) {
    this.database = database;
  }

  async publish(session: SqlSession, paths: ReadonlySet<string>): Promise<void> {
    const { pubSub } = this.database;
    if (!pubSub || !paths.size) return;
    await Promise.all([...this.encodePayloads(paths)].map(payload => pubSub.publish(session, payload)));
  }

  async listen(events: EventEmitter<StoreEvents>): Promise<void> {
    await this.database.pubSub?.listen(
      payload => {
        const [sender, ...paths] = JSON.parse(payload) as [string, ...string[]];
        if (sender === this.sender) return;
        this.loadWrites(paths).then(
          writes => events.emit('committed', writes),
          () => events.emit('missed'),
        );
      },
      () => events.emit('missed'),
    );
  }

  private *encodePayloads(paths: Iterable<string>): Iterable<string> {
    let payload = JSON.stringify([this.sender]).slice(0, -1);
    for (const path of paths) {
      const entry = ',' + JSON.stringify(path);
      if (Buffer.byteLength(payload + entry) > MAX_PAYLOAD_BYTES) {
        yield `${payload}]`;
        payload = JSON.stringify([this.sender]).slice(0, -1);
      }
      payload += entry;
    }
    yield `${payload}]`;
  }

  private async loadWrites(paths: readonly string[]): Promise<CommittedWrite[]> {
    const refs = paths.map(parsePath);
    const rows = await findByRefs(this.database, refs);
    return refs.map(ref => {
      const row = rows.find(({ collection, id }) => collection === ref.collection && id === ref.id);
      return { ...ref, data: row?.data, version: row?.version ?? 0 };
    });
  }
}
