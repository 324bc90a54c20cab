import { cpSync, existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { openEmbeddedDatabase } from '../database/embedded-database.ts';
import { layout, layTables } from '../database/tables.ts';

const kept = join(import.meta.dirname, '../../../node_modules/.cache/database-template');

/** An empty database that is ready to open. Making one takes seconds, a copy next to nothing. */
export async function databaseTemplate(): Promise<string> {
  const template = join(kept, layout);
  if (existsSync(template)) return template;
  const unfinished = `${template}.${process.pid}`;
  const database = await openEmbeddedDatabase(unfinished);
  await layTables(database);
  await database.close();
  try {
    renameSync(unfinished, template);
  } catch {
    rmSync(unfinished, { recursive: true }); // somebody else was quicker
  }
  return template;
}

/** Makes a data folder in which the embedded database opens at once. */
export async function layDataFolder(folder: string): Promise<void> {
  mkdirSync(folder, { recursive: true });
  cpSync(await databaseTemplate(), folder, { recursive: true });
}

/** Before the first test, so that the test files need not make one each. */
export default async () => void (await databaseTemplate());
