import { setTimeout as sleep } from 'node:timers/promises';
import pg from 'pg';
import { StartupError } from '#backend/lib/startup-error';
import { FairQueue } from '#backend/lib/fair-queue';
import { Semaphore } from '#backend/lib/semaphore';
import { CONNECT_TIMEOUT_MS, ConnectionWatchdog } from './connection-watchdog.ts';
import { DatabaseUnavailableError, type Database, type SqlSession } from './database.ts';
import { PostgresPubSub } from './postgres-pubsub.ts';

/** Advisory lock key of the global write lock. Any number works if nothing else in the database uses it. */
const WRITE_LOCK_KEY = 0x5409;

const MAX_CONNECTIONS = 10;

/** Connects to a PostgreSQL server, which several backend instances can share. */
export async function openPostgresDatabase(url: string): Promise<Database> {
  const watchdog = new ConnectionWatchdog(url);
  const pool = new pg.Pool({
    connectionString: url,
    Client: ClientWithConnectTimeout,
    max: MAX_CONNECTIONS,
    // Concurrent statements on one connection share a network round trip.
    pipeline: true,
    keepAlive: true,
    // A process that hangs inside a transaction must not block the others forever.
    idle_in_transaction_session_timeout: 15_000,
    types: typeParsers,
  });
  // A lost connection also fails the running statement, which handles the error. The pool opens a new connection.
  pool.on('error', () => {});
  pool.on('connect', client => {
    client.on('error', () => {});
    watchdog.watch(client);
  });
  const closePool = () => pool.end().finally(() => watchdog.close());

  try {
    await assertCollation(pool);
  } catch (error) {
    await closePool();
    throw error;
  }

  const pubSub = new PostgresPubSub(url, watchdog);
  const mutex = new Semaphore();
  // Leaves a connection for the transaction.
  const queries = new FairQueue({
    concurrency: MAX_CONNECTIONS - 1,
    perAccount: 3,
    shortTaskMs: 20,
    restFactor: 4,
  });
  return {
    pubSub,
    query: <Row>(sql: string, values?: readonly unknown[]) =>
      queries.run(sql, () => withSession(pool, watchdog, session => session.query<Row>(sql, values))),
    transaction: work =>
      mutex.run(() =>
        withSession(pool, watchdog, async session => {
          await session.query(`begin; select pg_advisory_xact_lock(${WRITE_LOCK_KEY})`);
          const result = await work(session);
          await session.query('commit').catch(cause => {
            throw new DatabaseUnavailableError('The database did not acknowledge the commit', cause);
          });
          return result;
        }),
      ),
    snapshot: work =>
      withSession(pool, watchdog, async session => {
        await session.query('begin isolation level repeatable read, read only');
        const result = await work(session);
        await session.query('commit');
        return result;
      }),
    close: async () => {
      pubSub.close();
      await closePool();
    },
  };
}

/** Limits the time to connect. The pool's own option would also limit the wait for a free connection. */
class ClientWithConnectTimeout extends pg.Client {
  constructor(config?: pg.ClientConfig) {
    super({ ...config, connectionTimeoutMillis: CONNECT_TIMEOUT_MS });
  }
}

/** Runs the callback on a pooled connection, and retries on another one if the connection is lost. */
async function withSession<Result>(
  pool: pg.Pool,
  watchdog: ConnectionWatchdog,
  work: (session: SqlSession) => Promise<Result>,
): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    const client = await connect(pool);
    // No named prepared statements: after a few runs they get a generic plan, which cannot use partial indexes.
    const session: SqlSession = { query: (sql, values) => watchdog.query(client, sql, values) };
    try {
      const result = await work(session);
      client.release();
      return result;
    } catch (error) {
      const isConnected = await session.query('rollback').then(
        () => true,
        () => false,
      );
      client.release(!isConnected);
      if (isConnected || error instanceof DatabaseUnavailableError || attempt === 5) throw error;
    }
  }
}

/** The server is shutting down, has crashed, is starting, or has too many connections. */
const TRANSIENT_REJECTIONS = new Set(['57P01', '57P02', '57P03', '53300']);

/** Retries for up to 10 seconds, so that a database restart goes unnoticed, unless this server has closed the database. */
async function connect(pool: pg.Pool): Promise<pg.PoolClient> {
  for (const startedAt = Date.now(); ; await sleep(200)) {
    try {
      return await pool.connect();
    } catch (error) {
      // Anything but a rejection by the server is a problem of the network, or a server that is down.
      const isTransient = !(error instanceof pg.DatabaseError) || TRANSIENT_REJECTIONS.has(error.code!);
      if (!isTransient || pool.ending) throw error;
      if (Date.now() - startedAt > 10_000)
        throw new DatabaseUnavailableError('The database is not responding', error);
    }
  }
}

/** Requires code point order. Strings inside jsonb use the database's default collation, not the column's. */
async function assertCollation(pool: pg.Pool): Promise<void> {
  const samples = ['AB', 'Z', '_', 'a b', 'a-b', 'ab', 'abé', 'zz', 'äb', 'क'];
  const client = await connect(pool).catch((error: Error) => {
    const reason = error.cause instanceof Error ? error.cause : error;
    throw new StartupError(`Cannot connect to the database in DATABASE_URL: ${String(reason)}`);
  });
  try {
    const { rows } = await client.query<{ name: string; encoding: string; sorted: string[] }>(
      `select current_database() as name, getdatabaseencoding() as encoding,
              array(select text #>> '{}' from jsonb_array_elements($1::jsonb) text order by text) as sorted`,
      [JSON.stringify(samples.toReversed())],
    );
    const { name, encoding, sorted } = rows[0]!;
    if (encoding !== 'UTF8' || sorted.join() !== samples.join())
      throw new StartupError(
        `The database "${name}" uses a language collation, which would sort lists incorrectly. Create it with:\n` +
          `  create database "${name}" template template0 encoding 'UTF8' lc_collate 'C' lc_ctype 'C.UTF-8'`,
      );
  } finally {
    client.release();
  }
}

/** Returns jsonb as text and bigint as a number, like the embedded database. */
const typeParsers = new pg.TypeOverrides();
typeParsers.setTypeParser(pg.types.builtins.JSONB, text => text);
typeParsers.setTypeParser(pg.types.builtins.INT8, Number);
