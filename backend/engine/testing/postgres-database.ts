import { randomBytes } from 'node:crypto';
import pg from 'pg';

/** Creates a database with a random name on a PostgreSQL server. */
export async function createDatabase(server: string, collation = `lc_collate 'C' lc_ctype 'C.UTF-8'`) {
  const name = `shop_test_${randomBytes(6).toString('hex')}`;
  await runStatement(server, `create database ${name} template template0 encoding 'UTF8' ${collation}`);
  const url = new URL(server);
  url.pathname = name;
  return { url: url.href, drop: () => runStatement(server, `drop database ${name} with (force)`) };
}

async function runStatement(connectionString: string, statement: string): Promise<void> {
  const client = new pg.Client({ connectionString });
  await client.connect();
  await client.query(statement).finally(() => client.end());
}
