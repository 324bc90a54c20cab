import { setImmediate as yieldToEventLoop } from 'node:timers/promises';
import pg from 'pg';
import { logger } from '#backend/lib/logger';

/** A lost connection is noticed after one to two intervals, or as soon as a new connection is possible. */
const CHECK_INTERVAL_MS = 4000;
export const CONNECT_TIMEOUT_MS = 4000;

interface PendingStatement {
  readonly client: pg.Client;
  /** Whether it was already pending at the last check. */
  isOverdue: boolean;
}

/**
 * Closes connections whose server has vanished, as in a failover or a network partition. The server cannot close them,
 * and TCP would wait for a quarter of an hour. Statements have no time limit, because some take long, such as creating
 * an index. So the watchdog opens another connection and asks which statements are still running.
 */
export class ConnectionWatchdog {
  private readonly url: string;
  private readonly pending = new Set<PendingStatement>();
  /** The process ids on the server. Undefined until the server has answered. */
  private readonly processIds = new Map<pg.Client, number | undefined>();
  private readonly timer: NodeJS.Timeout;
  private isChecking = false;

  constructor(url: string) {
    this.url = url;
    this.timer = setInterval(() => void this.check(), CHECK_INTERVAL_MS).unref();
  }

  /** Call this for each new connection, before its first statement. */
  watch(client: pg.Client): void {
    this.processIds.set(client, undefined);
    client.on('end', () => this.processIds.delete(client));
    // The id in the protocol's greeting may be made up by a connection pooler.
    this.query<{ pid: number }>(client, 'select pg_backend_pid() as pid').then(
      ([row]) => this.processIds.has(client) && this.processIds.set(client, row!.pid),
      () => {}, // The connection is lost, which its next statement reports.
    );
  }

  async query<Row>(client: pg.Client, sql: string, values?: readonly unknown[]): Promise<Row[]> {
    const statement = { client, isOverdue: false };
    this.pending.add(statement);
    try {
      return (await client.query(sql, values && [...values])).rows as Row[];
    } finally {
      this.pending.delete(statement);
    }
  }

  /** Closes all connections without a farewell, for which a server that has vanished would keep the process waiting. */
  close(): void {
    clearInterval(this.timer);
    for (const client of this.processIds.keys()) client.connection.stream.destroy();
  }

  private async check(): Promise<void> {
    if (this.isChecking) return;
    const overdue = [...this.pending].filter(({ isOverdue }) => isOverdue);
    for (const statement of this.pending) statement.isOverdue = true;
    if (!overdue.length) return;
    this.isChecking = true;
    const running = await this.findRunningProcesses();
    // Responses that arrived together with this one are processed first.
    await yieldToEventLoop();
    this.isChecking = false;
    const isRunning = (client: pg.Client) => running.includes(this.processIds.get(client));
    if (!overdue.some(statement => this.pending.has(statement) && !isRunning(statement.client))) return;
    logger.warn('The database server has lost its connections. Reconnecting.');
    for (const client of [...this.processIds.keys()])
      if (!isRunning(client)) client.connection.stream.destroy(new Error('The connection was lost'));
  }

  /** Returns the ids of the server processes that are running a statement; none if the server does not respond. */
  private async findRunningProcesses(): Promise<(number | undefined)[]> {
    const client = new pg.Client({
      connectionString: this.url,
      connectionTimeoutMillis: CONNECT_TIMEOUT_MS,
      query_timeout: CONNECT_TIMEOUT_MS,
    });
    client.on('error', () => {});
    try {
      await client.connect();
      const sql = `select pid from pg_stat_activity where coalesce(state, '') not like 'idle%'`;
      return (await client.query<{ pid: number }>(sql)).rows.map(({ pid }) => pid);
    } catch (error) {
      // A server that rejects the connection, because it has too many, has not vanished.
      return error instanceof pg.DatabaseError ? [...this.processIds.values()] : [];
    } finally {
      client.connection.stream.destroy();
    }
  }
}
