import { cpSync, existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { openEmbeddedDatabase } from '../database/embedded-database.ts';
import { schemaHash, ensureSchema } from '../database/schema.ts';

const cacheFolder = join(import.meta.dirname, '../../../node_modules/.cache/database-template');

/** Returns the folder of an empty database with the current schema. */
const databaseTemplate = (): Promise<string> =>
  cachedDatabase(schemaHash, async folder => {
    const database = await openEmbeddedDatabase(folder);
    await ensureSchema(database);
    await database.close();
  });

/** Creates the named template on first use and caches it. Creating takes seconds; copying is almost instant. */
export async function cachedDatabase(
  name: string,
  create: (folder: string) => Promise<void>,
): Promise<string> {
  const template = join(cacheFolder, name);
  if (existsSync(template)) return template;
  const tempFolder = `${template}.${process.pid}`;
  await create(tempFolder);
  try {
    renameSync(tempFolder, template);
  } catch {
    rmSync(tempFolder, { recursive: true }); // Another process created it first.
  }
  return template;
}

/** Copies a template into the folder, so that the embedded database opens without initialization. */
export async function copyDataFolder(folder: string, template = databaseTemplate()): Promise<void> {
  mkdirSync(folder, { recursive: true });
  cpSync(await template, folder, { recursive: true });
}

/** Vitest global setup: creates the template once, rather than in every test file. */
export default async () => void (await databaseTemplate());
