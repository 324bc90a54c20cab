import { setTimeout as sleep } from 'node:timers/promises';
import pg from 'pg';
import { ApiError } from '#domain/cloud/api-error';
import { StartupError } from '#backend/lib/startup-error';
import { Semaphore } from '#backend/lib/semaphore';
import type { Database, SqlSession } from './database.ts';
import { PostgresPubSub } from './postgres-pubsub.ts';

/** Advisory lock key of the global write lock. Any number works if nothing else in the database uses it. */
const WRITE_LOCK_KEY = 0x5409;

/** Connects to a PostgreSQL server, which several backend instances can share. */
export async function openPostgresDatabase(url: string): Promise<Database> {
  const pool = new pg.Pool({
    connectionString: url,
    max: 10,
    // Concurrent statements on one connection share a network round trip.
    pipeline: true,
    keepAlive: true,
    // A process that hangs inside a transaction must not block the others forever.
    idle_in_transaction_session_timeout: 15_000,
    types: typeParsers,
  });
  // A lost connection also fails the running statement, which handles the error. The pool opens a new connection.
  pool.on('error', () => {});
  pool.on('connect', client => client.on('error', () => {}));

  try {
    await assertCollation(pool);
  } catch (error) {
    await pool.end();
    throw error;
  }

  const pubSub = new PostgresPubSub(url);
  const mutex = new Semaphore();
  return {
    pubSub,
    query: <Row>(sql: string, values?: readonly unknown[]) =>
      withConnection(pool, client => createSession(client).query<Row>(sql, values)),
    transaction: work =>
      mutex.run(() =>
        withConnection(pool, async client => {
          await client.query(`begin; select pg_advisory_xact_lock(${WRITE_LOCK_KEY})`);
          const result = await work(createSession(client));
          await client.query('commit').catch(cause => {
            throw new DatabaseUnavailableError('The database did not acknowledge the commit', cause);
          });
          return result;
        }),
      ),
    close: async () => {
      await pubSub.close();
      await pool.end();
    },
  };
}

class DatabaseUnavailableError extends ApiError {
  constructor(text: string, cause: unknown) {
    super('unavailable', text);
    this.cause = cause;
  }
}

const createSession = (client: pg.PoolClient): SqlSession => ({
  // No named prepared statements: after a few runs they get a generic plan, which cannot use partial indexes.
  query: async <Row>(sql: string, values: readonly unknown[] = []) =>
    (await client.query(sql, [...values])).rows as Row[],
});

/** Runs the callback on a pooled connection, and retries on another one if the connection is lost. */
async function withConnection<Result>(
  pool: pg.Pool,
  work: (client: pg.PoolClient) => Promise<Result>,
): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    const client = await connect(pool);
    try {
      const result = await work(client);
      client.release();
      return result;
    } catch (error) {
      const isConnected = await client.query('rollback').then(
        () => true,
        () => false,
      );
      client.release(!isConnected);
      if (isConnected || error instanceof DatabaseUnavailableError || attempt === 5) throw error;
    }
  }
}

/** Retries for up to 10 seconds, so that a database restart goes unnoticed. */
async function connect(pool: pg.Pool): Promise<pg.PoolClient> {
  for (const startedAt = Date.now(); ; await sleep(200)) {
    try {
      return await pool.connect();
    } catch (error) {
      const { code } = error as { code?: string };
      const isTransient = !code || ['ECONNREFUSED', 'ECONNRESET', '57P01', '57P03'].includes(code);
      if (!isTransient) throw error;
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
