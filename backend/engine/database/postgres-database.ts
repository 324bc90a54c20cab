import { setTimeout as pause } from 'node:timers/promises';
import pg from 'pg';
import { ApiError } from '#domain/cloud/api-error';
import { StartupError } from '#backend/lib/startup-error';
import { Semaphore } from '#backend/lib/semaphore';
import type { Database, SqlSession } from './database.ts';
import { PostgresPubSub } from './postgres-pubsub.ts';

/** Any number, as long as nothing else in the database locks the same one. */
const oneWriter = 0x5409;

/** A PostgreSQL server. Several processes of the shop may work on it beside each other. */
export async function openPostgresDatabase(url: string): Promise<Database> {
  const pool = new pg.Pool({
    connectionString: url,
    max: 10,
    // Concurrent statements on one connection share a network round trip.
    pipeline: true,
    keepAlive: true,
    // A process that hangs in the middle of a transaction must not keep the others waiting for ever.
    idle_in_transaction_session_timeout: 15_000,
    types: { getTypeParser },
  });
  // A line that is cut reports it here and at the statement that was under way; the pool opens another one.
  pool.on('error', () => {});
  pool.on('connect', line => line.on('error', () => {}));

  try {
    await checkOrderOfTexts(pool);
  } catch (error) {
    await pool.end();
    throw error;
  }

  const neighbours = new PostgresPubSub(url);
  const turns = new Semaphore();
  return {
    pubSub: neighbours,
    query: <Row>(sql: string, values?: readonly unknown[]) =>
      onLine(pool, line => sessionOn(line).query<Row>(sql, values)),
    transaction: work =>
      turns.run(() =>
        onLine(pool, async line => {
          await line.query(`begin; select pg_advisory_xact_lock(${oneWriter})`);
          const result = await work(sessionOn(line));
          await line.query('commit').catch(cause => {
            throw new Unavailable('The database did not say whether the change was kept', cause);
          });
          return result;
        }),
      ),
    close: async () => {
      await neighbours.close();
      await pool.end();
    },
  };
}

class Unavailable extends ApiError {
  constructor(text: string, cause: unknown) {
    super('unavailable', text);
    this.cause = cause;
  }
}

const sessionOn = (line: pg.PoolClient): SqlSession => ({
  // Never a named statement: after some runs it gets a plan for any value, which cannot use partial indexes.
  query: async <Row>(sql: string, values: readonly unknown[] = []) =>
    (await line.query(sql, [...values])).rows as Row[],
});

/** When the line is lost on the way, the work runs again on another one. */
async function onLine<Result>(
  pool: pg.Pool,
  work: (line: pg.PoolClient) => Promise<Result>,
): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    const line = await connect(pool);
    try {
      const result = await work(line);
      line.release();
      return result;
    } catch (error) {
      const alive = await line.query('rollback').then(
        () => true,
        () => false,
      );
      line.release(!alive);
      if (alive || error instanceof Unavailable || attempt === 5) throw error;
    }
  }
}

/** A database that restarts is away for some seconds; nobody needs to notice. */
async function connect(pool: pg.Pool): Promise<pg.PoolClient> {
  for (const begun = Date.now(); ; await pause(200)) {
    try {
      return await pool.connect();
    } catch (error) {
      const { code } = error as { code?: string };
      const away = !code || ['ECONNREFUSED', 'ECONNRESET', '57P01', '57P03'].includes(code);
      if (!away) throw error;
      if (Date.now() - begun > 10_000) throw new Unavailable('The database does not answer', error);
    }
  }
}

/** Texts inside documents are compared by the rules that the database was created with, whatever its tables say. */
async function checkOrderOfTexts(pool: pg.Pool): Promise<void> {
  const texts = ['AB', 'Z', '_', 'a b', 'a-b', 'ab', 'abé', 'zz', 'äb', 'क'];
  const line = await connect(pool).catch(error => {
    throw new StartupError(
      `The database that DATABASE_URL names does not let the shop in: ${error.cause ?? error}`,
    );
  });
  try {
    const { rows } = await line.query<{ name: string; encoding: string; sorted: string[] }>(
      `select current_database() as name, getdatabaseencoding() as encoding,
              array(select text #>> '{}' from jsonb_array_elements($1::jsonb) text order by text) as sorted`,
      [JSON.stringify(texts.toReversed())],
    );
    const { name, encoding, sorted } = rows[0]!;
    if (encoding !== 'UTF8' || sorted.join() !== texts.join())
      throw new StartupError(
        `The database "${name}" sorts texts by the rules of a language, which would mix up the shop's lists. Create it so:\n` +
          `  create database "${name}" template template0 encoding 'UTF8' lc_collate 'C' lc_ctype 'C.UTF-8'`,
      );
  } finally {
    line.release();
  }
}

const { JSONB, INT8 } = pg.types.builtins;
const getTypeParser: typeof pg.types.getTypeParser = (type: number, format?: 'text' | 'binary') => {
  if (type === JSONB) return (text: string) => text;
  if (type === INT8) return Number;
  return pg.types.getTypeParser(type, format as 'text');
};
