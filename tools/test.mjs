import { stripVTControlCharacters } from 'node:util';
import { buildApp } from './build.mjs';
import { withPostgres } from './postgres.mjs';
import { programs } from './system-dependencies.mjs';
import { Failure, ready, tell } from './bootstrap.mjs';
import { run } from './run.mjs';

/** Nothing here takes nearly as long; a part that hangs counts as failed. */
const timeout = 12 * 60_000;
const total = { passed: 0, failed: 0, skipped: 0 };

try {
  const node = await ready();
  const tool = (path, ...args) => run(node, [`node_modules/${path}`, ...args], { timeout });
  const types = name => tool('typescript/bin/tsc', '-p', `tsconfig.${name}.json`, '--noEmit');
  const vitest = (args, env) =>
    run(node, ['node_modules/vitest/vitest.mjs', 'run', ...args], {
      timeout,
      env: { ...process.env, ...env },
    });
  const appTests = ['test', '--watch=false', '--progress=false', '--runner-args=--maxWorkers=3'];
  const found = programs();
  found.catch(() => {}); // told by those who need them

  // Two rows side by side and a few workers each: with more, tests wait for the processor until they fail.
  await Promise.all([
    inTurn(
      ['Types of the domain', () => types('domain')],
      ['Types of the backend', () => types('backend')],
      ['Types of the app', () => types('spec')],
      ['Formatting', () => tool('prettier/bin/prettier.cjs', '--check', '.')],
      ['App', () => tool('@angular/cli/bin/ng.js', ...appTests)],
      ['Build of the app', () => buildApp(node).then(() => ({ ok: true, output: '' }))],
      [
        'Journeys in the browser',
        async () => {
          const { chromium } = await found;
          if (!chromium) return missing('Chromium', 'it on the PATH, or its place in the setting CHROMIUM');
          return vitest(['--config', 'e2e/vitest.config.ts'], { CHROMIUM: chromium });
        },
      ],
    ),
    inTurn(
      ['Backend on the embedded database', () => vitest(['--maxWorkers=4'])],
      [
        'Backend on PostgreSQL',
        async () => {
          const { postgres } = await found;
          if (!postgres) return missing('PostgreSQL', 'its programs (initdb, postgres) on the PATH');
          return withPostgres(postgres, url =>
            vitest(['backend', '--maxWorkers=4'], { TEST_DATABASE_URL: url }),
          );
        },
      ],
    ),
  ]);
} catch (error) {
  total.failed++;
  tell(error);
}

const skipped = total.skipped ? `, ${total.skipped} skipped` : '';
console.log(`\n${total.passed} passed, ${total.failed} failed${skipped}`);
process.exitCode = total.failed ? 1 : 0;

async function inTurn(...parts) {
  for (const [name, work] of parts) {
    const begun = Date.now();
    const result = await work().catch(error => ({
      ok: false,
      output: error instanceof Failure ? error.message : error.stack,
    }));
    const { passed, failed, skipped } = count(result);
    total.passed += passed;
    total.failed += failed;
    total.skipped += skipped;
    const seconds = Math.round((Date.now() - begun) / 1000);
    console.log(`${failed ? '✗' : result.missing ? '–' : '✓'} ${name} (${seconds} s)`);
    if (failed || result.missing) console.log(result.output);
  }
}

/** Vitest closes with "Tests  1 failed | 12 passed (13)"; every other program counts as one test. */
function count({ ok, output, missing }) {
  if (missing) return { passed: 0, failed: 0, skipped: 1 };
  const summary = /^\s*Tests\s.*$/m.exec(stripVTControlCharacters(output))?.[0];
  const number = word => Number(new RegExp(`(\\d+) ${word}`).exec(summary ?? '')?.[1] ?? 0);
  if (!summary) return { passed: ok ? 1 : 0, failed: ok ? 0 : 1, skipped: 0 };
  return { passed: number('passed'), failed: number('failed') || (ok ? 0 : 1), skipped: number('skipped') };
}

/** On somebody's own machine the rest is still worth testing; nobody would notice it on a server. */
function missing(program, remedy) {
  const output = `${program} is not on this machine. Install it, or put ${remedy}.`;
  return process.env.CI ? { ok: false, output } : { missing: true, output };
}
