// `npm run bench` runs every benchmark. `npm run bench -- --against COMMIT [--rounds 3]` compares orders with a commit.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { buildApp } from './build.mjs';
import { withPostgres } from './postgres.mjs';
import { ensureSystemDependencies } from './system-dependencies.mjs';
import { ToolError, ensureInstalled, install, reportError } from './bootstrap.mjs';
import { run, start } from './run.mjs';

/** Each benchmark prints its own results. */
const benches = [
  'tools/bench/documents.ts',
  'tools/bench/orders.ts',
  'tools/bench/lists.ts',
  'tools/bench/broadcast.ts',
  'tools/bench/users.ts',
  'tools/bench/attack.ts',
  'tools/bench/app-start.ts',
];

try {
  const { against, rounds } = parseArgs({
    options: { against: { type: 'string' }, rounds: { type: 'string', default: '3' } },
  }).values;
  const node = await ensureInstalled();
  const { chromium, postgres } = await ensureSystemDependencies();
  if (against) await compareOrders(node, postgres, against, rounds);
  else {
    await buildApp(node);
    for (const bench of benches) await runBench(node, [bench], { CHROMIUM: chromium });
  }
} catch (error) {
  reportError(error);
}

async function runBench(node, args, env) {
  const child = start(node, args, { env: { ...process.env, ...env } });
  if (await new Promise(resolve => child.on('close', resolve))) process.exitCode = 1;
}

/** Uses the server in DATABASE_URL, or a temporary one. */
async function compareOrders(node, postgres, commit, rounds) {
  const baseline = mkdtempSync(join(tmpdir(), 'velmora-baseline-'));
  try {
    const archive = join(baseline, 'source.tar');
    const archived = await run('git', ['archive', '--output', archive, commit]);
    const { ok, output } = archived.ok ? await run('tar', ['-xf', archive], { cwd: baseline }) : archived;
    if (!ok) throw new ToolError(`Cannot check out ${commit}:\n${output}`);
    await install(baseline);

    const args = ['tools/bench/orders.ts', '--baseline', baseline, '--rounds', rounds];
    if (process.env.DATABASE_URL || !postgres) await runBench(node, args);
    else await withPostgres(postgres, url => runBench(node, args, { DATABASE_URL: url }), { fsync: 'on' });
  } finally {
    rmSync(baseline, { recursive: true, force: true });
  }
}
