import pg from 'pg';
import type { PubSub, SqlSession } from './database.ts';

const channel = 'documents';

/** The other processes on the same PostgreSQL server, reached through its notices. */
export class PostgresPubSub implements PubSub {
  private readonly url: string;
  private line?: pg.Client;
  private closed = false;

  constructor(url: string) {
    this.url = url;
  }

  async publish(session: SqlSession, notice: string): Promise<void> {
    await session.query(`select pg_notify('${channel}', $1)`, [notice]);
  }

  async listen(heard: (notice: string) => void, missed: () => void): Promise<void> {
    const line = new pg.Client({ connectionString: this.url, keepAlive: true });
    line.on('notification', ({ payload }) => heard(payload!));
    line.on('error', () => {});
    await line.connect();
    await line.query(`listen ${channel}`);
    this.line = line;
    line.on('end', () => void this.listenAgain(heard, missed));
    if (this.closed) await line.end();
  }

  private async listenAgain(heard: (notice: string) => void, missed: () => void): Promise<void> {
    if (this.closed) return;
    try {
      await this.listen(heard, missed);
      missed();
    } catch {
      setTimeout(() => void this.listenAgain(heard, missed), 300).unref();
    }
  }

  async close(): Promise<void> {
    this.closed = true;
    await this.line?.end();
  }
}
