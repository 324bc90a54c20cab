import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { seedDemoShop } from '#backend/demo/seed';
import { cachedDatabase, copyDataFolder } from '#backend/engine/testing/database-template';
import { openShopStore } from '#backend/server';

/** A database with the demo shop in it, before its first order, of today and of this code: its deals run by the hour. */
export async function demoDatabase(): Promise<string> {
  const folder = await cachedDatabase(`demo-${fingerprint()}`, async dataDir => {
    await copyDataFolder(dataDir);
    const store = await openShopStore({ dataDir, demoShop: false });
    await seedDemoShop(store, { hasOrders: false });
    // It would lie over whatever a test wants to tap.
    await store.transaction(tx => tx.update('popups/launch', { active: false }));
    await store.close();
  });
  removeOldOnesBeside(folder);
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

/** Each change of the code leaves one behind. Those of the last hour may still be in use. */
function removeOldOnesBeside(newest: string): void {
  for (const name of readdirSync(dirname(newest))) {
    const folder = join(dirname(newest), name);
    const madeAt = statSync(folder, { throwIfNoEntry: false })?.ctimeMs ?? 0;
    if (name.startsWith('demo-') && folder !== newest && madeAt < Date.now() - 3_600_000)
      rmSync(folder, { recursive: true, force: true });
  }
}
