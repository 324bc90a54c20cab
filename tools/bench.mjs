import { buildApp } from './build.mjs';
import { programs } from './system-dependencies.mjs';
import { ready, tell } from './bootstrap.mjs';
import { start } from './run.mjs';

/** Each prints its own figures. */
const benches = ['tools/bench/documents.ts', 'tools/bench/orders.ts', 'tools/bench/app-start.ts'];

try {
  const node = await ready();
  await buildApp(node);
  const { chromium } = await programs();
  const env = { ...process.env, CHROMIUM: chromium };
  for (const bench of benches) await new Promise(done => start(node, [bench], { env }).on('close', done));
} catch (error) {
  tell(error);
}
