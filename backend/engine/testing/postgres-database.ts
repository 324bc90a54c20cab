import { randomBytes } from 'node:crypto';
import pg from 'pg';

/** A new database on a PostgreSQL server, beside whatever is there. */
export async function createDatabase(server: string, order = `lc_collate 'C' lc_ctype 'C.UTF-8'`) {
  const name = `shop_test_${randomBytes(6).toString('hex')}`;
  await onServer(server, `create database ${name} template template0 encoding 'UTF8' ${order}`);
  const url = new URL(server);
  url.pathname = name;
  return { url: url.href, drop: () => onServer(server, `drop database ${name} with (force)`) };
}

async function onServer(connectionString: string, statement: string): Promise<void> {
  const line = new pg.Client({ connectionString });
  await line.connect();
  await line.query(statement).finally(() => line.end());
}
