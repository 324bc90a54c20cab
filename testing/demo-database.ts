import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { seedDemoShop } from '#backend/demo/seed';
import { cachedDatabase, copyDataFolder } from '#backend/engine/testing/database-template';
import { openShopStore } from '#backend/server';

/**
 * Returns the directory of a cached database with the demo data and no orders. The cache is keyed by the source code
 * and by today's date, because the demo deals expire.
 */
export async function demoDatabase(): Promise<string> {
  const folder = await cachedDatabase(`demo-${fingerprint()}`, async dataDir => {
    await copyDataFolder(dataDir);
    const store = await openShopStore({ dataDir, demoShop: false });
    await seedDemoShop(store, { hasOrders: false });
    // The launch popup would cover the elements that tests tap.
    await store.transaction(tx => tx.update('popups/launch', { active: false }));
    await store.close();
  });
  removeStaleDatabases(folder);
  return folder;
}

function fingerprint(): string {
  const hash = createHash('sha256').update(new Date().toDateString());
  for (const folder of ['backend', 'domain'])
    for (const file of readdirSync(folder, { recursive: true, encoding: 'utf8' }).sort())
      if (/\.(ts|tsv)$/.test(file) && !file.endsWith('.spec.ts'))
        hash.update(file).update(readFileSync(join(folder, file)));
  return hash.digest('hex').slice(0, 16);
}

/** Every code change leaves a cached database behind. Those from the last hour may still be in use. */
function removeStaleDatabases(newest: string): void {
  for (const name of readdirSync(dirname(newest))) {
    const folder = join(dirname(newest), name);
    const createdAt = statSync(folder, { throwIfNoEntry: false })?.ctimeMs ?? 0;
    if (name.startsWith('demo-') && folder !== newest && createdAt < Date.now() - 3_600_000)
      rmSync(folder, { recursive: true, force: true });
  }
}
