import { copyFile, rename, rm } from 'node:fs/promises';
import { basename, join, resolve } from 'node:path';
import { text } from 'node:stream/consumers';
import { findDataOwner } from '#backend/engine/database/embedded-database';
import { FolderLockedError } from '#backend/engine/database/folder-lock';
import { assertDatabaseExists, openStore } from '#backend/engine/store/open-store';
import { loadConfig, type Config } from '#backend/config';
import { triggers } from '#backend/registry/triggers';
import { exportBackup, getTempFile, isFilledShop } from './backup.ts';
import { backUp, DOCUMENTS, restoreFiles } from './daily-backup.ts';
import { clearDemo } from './clear-demo.ts';
import { runCommand } from './command.ts';
import { actions, callAdminEndpoint, hasAdminEndpoint, type Command } from './admin-client.ts';
import { fromReadableJson, toReadableJson } from './readable-json.ts';

const usage = `Reads and writes the shop's records, whether the shop is open or not:

  npm run documents -- get settings/store
  npm run documents -- list languages
  npm run documents -- merge users/ID '{"role": "admin"}'       writes these fields, keeps the others
  npm run documents -- put settings/states '{"codes": []}'      replaces the record
  npm run documents -- delete offers/ID
  npm run documents -- export shop.jsonl                        writes all records into a file
  npm run documents -- import shop.jsonl                        fills an empty shop from it
  npm run documents -- backup /var/backups/shop                 writes all records and files into a folder for today
  npm run documents -- restore /var/backups/shop/2026-12-27     fills an empty shop from it
  npm run documents -- clear-demo demo.jsonl                    exports the demo shop, then keeps only its settings

Without JSON behind the path, merge and put read it from the standard input. A moment is written as
{"$time": "2026-12-26T12:00:00Z"}, and a field that goes as {"$delete": true}.`;

try {
  const [actionName, backupFile] = process.argv.slice(2);
  const command = await parseCommand(process.argv.slice(2));
  if (actionName === 'clear-demo' && backupFile) {
    console.log(await exportAndClearDemo(resolve(backupFile), loadConfig(process.env)));
  } else if (actionName === 'backup' && backupFile) {
    await backUpToday(resolve(backupFile), loadConfig(process.env));
  } else if (actionName === 'restore' && backupFile) {
    await restore(resolve(backupFile), loadConfig(process.env));
  } else if (command) {
    const result = await execute(command, loadConfig(process.env));
    if (command.action === 'import') warnAbout(result);
    else if (result !== undefined) console.log(toReadableJson(result));
  } else {
    console.log(usage);
    process.exitCode = 1;
  }
} catch (error) {
  console.error((error as Error).message);
  process.exit(1); // A database that has opened only in part would keep the process alive.
}

function warnAbout(result: unknown): void {
  const problems = result as readonly string[];
  if (!problems.length) return;
  const shown = problems.slice(0, 50);
  console.warn(
    [
      'Everything was imported. These documents can keep pages or orders from working:',
      ...shown,
      ...(shown.length < problems.length ? [`and ${problems.length - shown.length} more`] : []),
    ].join('\n'),
  );
}

async function parseCommand([actionName, path, json]: string[]): Promise<Command | undefined> {
  const action = actions.find(name => name === actionName);
  if (!action || !path) return undefined;
  if (action === 'export' || action === 'import') return { action, path: resolve(path) };
  if (action !== 'put' && action !== 'merge') return { action, path };
  return { action, path, data: fromReadableJson(json ?? (await text(process.stdin))) };
}

async function execute(command: Command, config: Config): Promise<unknown> {
  const runInServer = () =>
    command.action === 'export'
      ? exportFromServer(command.path, config.dataDir)
      : callAdminEndpoint(config.dataDir, command);

  if (command.action !== 'import') await assertDatabaseExists(config);
  if (isOwnedByAnotherUser(config)) {
    if (hasAdminEndpoint(config.dataDir)) return runInServer();
    throw createOwnerError(config);
  }
  try {
    const store = await openStore(config, triggers);
    return await runCommand(command, store).finally(() => store.close());
  } catch (error) {
    if (!(error instanceof FolderLockedError) || !hasAdminEndpoint(config.dataDir)) throw error;
    return runInServer();
  }
}

/** Exports and then clears the demo shop. A running server would still have in memory what this removes. */
async function exportAndClearDemo(backupFile: string, config: Config): Promise<string> {
  await assertDatabaseExists(config);
  if (isOwnedByAnotherUser(config)) throw createOwnerError(config);
  const store = await openStore(config, triggers);
  const missing = await exportBackup(backupFile, store)
    .then(() => clearDemo(store.database))
    .finally(() => store.close());
  const list = (details: Record<string, string[]>) =>
    Object.entries(details).map(([document, fields]) => `  ${document}: ${fields.join(', ')}`);
  return [
    `The shop is empty and has kept its settings. ${backupFile} holds everything from before.`,
    '\nStill to be filled in by an administrator in the app, as far as your shop needs it:',
    ...list(missing.app),
    '\nAnd on the command line (docs/records.md):',
    ...list(missing.commandLine),
  ].join('\n');
}

/** Keeps the backups of two weeks. */
function backUpToday(folder: string, config: Config): Promise<void> {
  return backUp({
    folder,
    uploads: config.integrations.s3 ? undefined : join(config.dataDir, 'files'),
    exportDocuments: path => execute({ action: 'export', path }, config) as Promise<void>,
    isFilledShop,
    today: new Date().toLocaleDateString('sv'), // Swedes write 2026-12-28
    days: 14,
  });
}

async function restore(day: string, config: Config): Promise<void> {
  warnAbout(await execute({ action: 'import', path: join(day, DOCUMENTS) }, config));
  if (!config.integrations.s3) await restoreFiles(day, join(config.dataDir, 'files'));
}

/** Whether the shop could not open the files that this process would create in its data folder. */
function isOwnedByAnotherUser({ dataDir, databaseUrl }: Config): boolean {
  const [owner, user] = [findDataOwner(dataDir), process.getuid?.()];
  return !databaseUrl && owner !== undefined && user !== undefined && owner !== user;
}

function createOwnerError({ dataDir }: Config): Error {
  return new Error(`${dataDir} belongs to another user. Run this command as that user.`);
}

/**
 * Has the running server write the backup into its data folder, and moves it from there. The service manager may keep
 * the server from writing anywhere else, or give it a /tmp of its own.
 */
async function exportFromServer(file: string, dataDir: string): Promise<void> {
  const exported = join(dataDir, `export.${process.pid}.${basename(file)}`);
  const tempFile = getTempFile(file);
  try {
    await callAdminEndpoint(dataDir, { action: 'export', path: exported });
    await copyFile(exported, tempFile);
    await rename(tempFile, file);
  } finally {
    // A server that ran out of disk space has exited, and could not start again beside its partial file.
    const leftovers = [exported, getTempFile(exported), tempFile];
    await Promise.all(leftovers.map(path => rm(path, { force: true })));
  }
}
