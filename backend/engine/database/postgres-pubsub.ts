import pg from 'pg';
import { CONNECT_TIMEOUT_MS, type ConnectionWatchdog } from './connection-watchdog.ts';
import type { PubSub, SqlSession } from './database.ts';

const channel = 'documents';

/** The watchdog notices a lost connection only by an unanswered statement, and a listener would send none. */
const HEARTBEAT_INTERVAL_MS = 4000;

/** Messaging between instances on the same PostgreSQL server, using LISTEN and NOTIFY. */
export class PostgresPubSub implements PubSub {
  private readonly url: string;
  private readonly watchdog: ConnectionWatchdog;
  private closed = false;

  constructor(url: string, watchdog: ConnectionWatchdog) {
    this.url = url;
    this.watchdog = watchdog;
  }

  async publish(session: SqlSession, payload: string): Promise<void> {
    await session.query(`select pg_notify('${channel}', $1)`, [payload]);
  }

  async listen(onMessage: (payload: string) => void, onReconnect: () => void): Promise<void> {
    const client = new pg.Client({
      connectionString: this.url,
      connectionTimeoutMillis: CONNECT_TIMEOUT_MS,
      keepAlive: true,
      pipeline: true,
    });
    client.on('notification', ({ payload }) => onMessage(payload!));
    client.on('error', () => {});
    await client.connect();
    this.watchdog.watch(client);
    await this.watchdog.query(client, `listen ${channel}`);
    const heartbeat = setInterval(
      () => void this.watchdog.query(client, 'select 1').catch(() => {}), // 'end' follows
      HEARTBEAT_INTERVAL_MS,
    );
    client.on('end', () => {
      clearInterval(heartbeat);
      void this.reconnect(onMessage, onReconnect);
    });
    if (this.closed) await client.end();
  }

  private async reconnect(onMessage: (payload: string) => void, onReconnect: () => void): Promise<void> {
    if (this.closed) return;
    try {
      await this.listen(onMessage, onReconnect);
      onReconnect();
    } catch {
      setTimeout(() => void this.reconnect(onMessage, onReconnect), 300).unref();
    }
  }

  /** The watchdog closes the connection. */
  close(): void {
    this.closed = true;
  }
}
