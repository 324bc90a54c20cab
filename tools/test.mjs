import { stripVTControlCharacters } from 'node:util';
import { buildApp } from './build.mjs';
import { withPostgres } from './postgres.mjs';
import { ensureSystemDependencies } from './system-dependencies.mjs';
import { ToolError, ensureInstalled, reportError } from './bootstrap.mjs';
import { run } from './run.mjs';
import { checkTypes } from './types.mjs';

/** A step that runs this long is assumed to hang, and fails. */
const timeout = 40 * 60_000;
const total = { passed: 0, failed: 0, skipped: 0 };

try {
  const node = await ensureInstalled();
  const tool = (path, ...args) => run(node, [`node_modules/${path}`, ...args], { timeout });
  const types = project => checkTypes(node, project, { timeout });
  const vitest = (args, env) =>
    run(node, ['node_modules/vitest/vitest.mjs', 'run', ...args], {
      timeout,
      env: { ...process.env, ...env },
    });
  const appTests = ['test', '--watch=false', '--progress=false', '--runner-args=--maxWorkers=3'];
  const dependencies = ensureSystemDependencies();
  dependencies.catch(() => {}); // reported by the steps that await it
  let build;
  const ensureBuilt = () => (build ??= buildApp(node));
  const endToEnd = async (...args) => {
    const { headlessChromium } = await dependencies;
    if (!headlessChromium) return missing('Chromium', 'it on the PATH, or its path in CHROMIUM');
    await ensureBuilt();
    return vitest(['--config', 'e2e/vitest.config.ts', ...args], { CHROMIUM: headlessChromium });
  };

  // Two sequences of tests in parallel with a few workers each: more would starve them of CPU until they time out. The static
  // checks take one core.
  await Promise.all([
    runInSequence(
      ['App', () => tool('@angular/cli/bin/ng.js', ...appTests)],
      ['Build of the app', () => ensureBuilt().then(() => ({ ok: true, output: '' }))],
      ['End-to-end tests', () => endToEnd('--exclude=e2e/screens')],
    ),
    runInSequence(
      ['Types of the domain', () => types('domain')],
      ['Types of the backend', () => types('backend')],
      ['Types of the app', () => types('spec')],
      ['Formatting', () => tool('prettier/bin/prettier.cjs', '--check', '.')],
      ['Lint', () => tool('eslint/bin/eslint.js', '--max-warnings=0', '.')],
    ),
    runInSequence(
      ['Backend on the embedded database', () => vitest(['--maxWorkers=4'])],
      [
        'Backend on PostgreSQL',
        async () => {
          const { postgres } = await dependencies;
          if (!postgres) return missing('PostgreSQL', 'its programs (initdb, postgres) on the PATH');
          return withPostgres(postgres, url =>
            vitest(['backend', '--maxWorkers=4'], { TEST_DATABASE_URL: url }),
          );
        },
      ],
      ['End-to-end tests of all screens', () => endToEnd('e2e/screens')],
    ),
  ]);
} catch (error) {
  total.failed++;
  reportError(error);
}

const skipped = total.skipped ? `, ${total.skipped} skipped` : '';
console.log(`\n${total.passed} passed, ${total.failed} failed${skipped}`);
process.exitCode = total.failed ? 1 : 0;

async function runInSequence(...steps) {
  for (const [name, step] of steps) {
    const startedAt = Date.now();
    const result = await step().catch(error => ({
      ok: false,
      output: error instanceof ToolError ? error.message : error.stack,
    }));
    const { passed, failed, skipped } = countResults(result);
    total.passed += passed;
    total.failed += failed;
    total.skipped += skipped;
    const seconds = Math.round((Date.now() - startedAt) / 1000);
    console.log(`${failed ? '✗' : result.missing ? '–' : '✓'} ${name} (${seconds} s)`);
    if (failed || result.missing) console.log(result.output);
  }
}

/** Parses Vitest's summary line, "Tests  1 failed | 12 passed (13)". Any other command counts as one test. */
function countResults({ ok, output, missing }) {
  if (missing) return { passed: 0, failed: 0, skipped: 1 };
  const summary = /^\s*Tests\s.*$/m.exec(stripVTControlCharacters(output))?.[0];
  const number = word => Number(new RegExp(`(\\d+) ${word}`).exec(summary ?? '')?.[1] ?? 0);
  if (!summary) return { passed: ok ? 1 : 0, failed: ok ? 0 : 1, skipped: 0 };
  return { passed: number('passed'), failed: number('failed') || (ok ? 0 : 1), skipped: number('skipped') };
}

/** A missing program skips its step on a developer's machine, but fails in CI, where a skip would go unnoticed. */
function missing(program, remedy) {
  const output = `${program} is not on this machine. Install it, or put ${remedy}.`;
  return process.env.CI ? { ok: false, output } : { missing: true, output };
}
