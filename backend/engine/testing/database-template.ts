import { cpSync, existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { openEmbeddedDatabase } from '../database/embedded-database.ts';
import { schemaHash, ensureSchema } from '../database/schema.ts';

const kept = join(import.meta.dirname, '../../../node_modules/.cache/database-template');

/** An empty database that is ready to open. */
export const databaseTemplate = (): Promise<string> =>
  cachedDatabase(schemaHash, async folder => {
    const database = await openEmbeddedDatabase(folder);
    await ensureSchema(database);
    await database.close();
  });

/** Made by the first who asks for this name: that takes seconds, a copy next to nothing. */
export async function cachedDatabase(name: string, make: (folder: string) => Promise<void>): Promise<string> {
  const template = join(kept, name);
  if (existsSync(template)) return template;
  const unfinished = `${template}.${process.pid}`;
  await make(unfinished);
  try {
    renameSync(unfinished, template);
  } catch {
    rmSync(unfinished, { recursive: true }); // somebody else was quicker
  }
  return template;
}

/** Makes a data folder in which the embedded database opens at once. */
export async function copyDataFolder(folder: string, template = databaseTemplate()): Promise<void> {
  mkdirSync(folder, { recursive: true });
  cpSync(await template, folder, { recursive: true });
}

/** Before the first test, so that the test files need not make one each. */
export default async () => void (await databaseTemplate());
