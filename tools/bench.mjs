import { buildApp } from './build.mjs';
import { ensureSystemDependencies } from './system-dependencies.mjs';
import { ensureInstalled, reportError } from './bootstrap.mjs';
import { start } from './run.mjs';

/** Each benchmark prints its own results. */
const benches = ['tools/bench/documents.ts', 'tools/bench/orders.ts', 'tools/bench/app-start.ts'];

try {
  const node = await ensureInstalled();
  await buildApp(node);
  const { chromium } = await ensureSystemDependencies();
  const env = { ...process.env, CHROMIUM: chromium };
  for (const bench of benches) await new Promise(done => start(node, [bench], { env }).on('close', done));
} catch (error) {
  reportError(error);
}
