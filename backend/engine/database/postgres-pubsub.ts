import pg from 'pg';
import type { PubSub, SqlSession } from './database.ts';

const channel = 'documents';

/** Messaging between instances on the same PostgreSQL server, using LISTEN and NOTIFY. */
export class PostgresPubSub implements PubSub {
  private readonly url: string;
  private client?: pg.Client;
  private closed = false;

  constructor(url: string) {
    this.url = url;
  }

  async publish(session: SqlSession, payload: string): Promise<void> {
    await session.query(`select pg_notify('${channel}', $1)`, [payload]);
  }

  async listen(onMessage: (payload: string) => void, onReconnect: () => void): Promise<void> {
    const client = new pg.Client({ connectionString: this.url, keepAlive: true });
    client.on('notification', ({ payload }) => onMessage(payload!));
    client.on('error', () => {});
    await client.connect();
    await client.query(`listen ${channel}`);
    this.client = client;
    client.on('end', () => void this.reconnect(onMessage, onReconnect));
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

  async close(): Promise<void> {
    this.closed = true;
    await this.client?.end();
  }
}
