import { randomUUID } from 'node:crypto';
import type { EventEmitter } from 'node:events';
import type { Database, SqlSession } from '../database/database.ts';
import { logger } from '#backend/lib/logger';
import { parsePath } from './path.ts';
import { findByRefs } from './rows.ts';
import type { CommittedWrite, StoreEvents } from './events.ts';

/** PostgreSQL limits a NOTIFY payload to 8,000 bytes. */
const MAX_PAYLOAD_BYTES = 7900;

const MAX_LOADED_DOCUMENTS = 500;

/** Publishes the paths of written documents to the other instances, and emits their writes as store events. */
export class ChangeBroadcaster {
  private readonly database: Database;
  /** Identifies this instance, which also receives its own notifications. */
  private readonly sender = randomUUID();
  /** Documents that other instances have written, in the order of their latest commits. */
  private readonly received = new Set<string>();
  private isLoading = false;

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
        for (const path of paths) {
          this.received.delete(path);
          this.received.add(path);
        }
        if (!this.isLoading) void this.emitReceived(events);
      },
      () => events.emit('missed'),
    );
  }

  /** Loads one batch after the other, because their results could arrive in another order than the commits. */
  private async emitReceived(events: EventEmitter<StoreEvents>): Promise<void> {
    this.isLoading = true;
    while (this.received.size) {
      const paths = [...this.received].slice(0, MAX_LOADED_DOCUMENTS);
      for (const path of paths) this.received.delete(path);
      const writes = await this.loadWrites(paths).catch(() => undefined);
      try {
        if (writes) events.emit('committed', writes);
        else events.emit('missed');
      } catch (error) {
        logger.error("A listener failed after another instance's commit:", error);
      }
    }
    this.isLoading = false;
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
    const rows = new Map(
      (await findByRefs(this.database, refs)).map(row => [`${row.collection}/${row.id}`, row]),
    );
    return refs.map(ref => {
      const row = rows.get(`${ref.collection}/${ref.id}`);
      return { ...ref, data: row?.data, version: row?.version ?? 0 };
    });
  }
}
