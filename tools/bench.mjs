import { ready, tell } from './ready.mjs';
import { start } from './run.mjs';

/** Each prints its own figures. */
const benches = ['tools/bench/documents.ts'];

try {
  const node = await ready();
  for (const bench of benches) await new Promise(done => start(node, [bench]).on('close', done));
} catch (error) {
  tell(error);
}
