import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { totalmem } from 'node:os';
import { join, relative } from 'node:path';
import { ToolError, root } from './bootstrap.mjs';
import { checkBundleBudgets } from './bundle-budgets.mjs';
import { run } from './run.mjs';

const buildInputs = [
  'angular.json',
  'package.json',
  'package-lock.json',
  'tools/build.mjs',
  'tools/bundle-budgets.mjs',
  'tsconfig.json',
  'tsconfig.app.json',
  'domain',
  'src',
];
/** A machine with 2 GB reports a little less. */
const MIN_MEMORY_BYTES = 1_800_000_000;
const stamp = join(root, 'dist/app.built-from');

/** Builds the app into dist/app and checks its budgets, if its sources have changed since the last build. */
export async function buildApp(node) {
  const sources = fingerprint();
  if (readIfExists(stamp) === sources) return;
  console.log('Building the app ...');
  rmSync(stamp, { force: true });
  const { ok, output } = await run(node, [
    'node_modules/@angular/cli/bin/ng.js',
    'build',
    '--progress=false',
    '--stats-json',
  ]);
  if (!ok) throw new ToolError(explainFailure(output));
  enforceBudgets();
  addCompileHint();
  preloadFont();
  writeFileSync(stamp, sources);
}

/** Without enough memory, the compiler prints thousands of lines that do not mention it. */
function explainFailure(output) {
  const memory = Math.min(totalmem(), process.constrainedMemory() || Infinity);
  if (memory >= MIN_MEMORY_BYTES) return `The app does not build:\n${output}`;
  const lastLines = output.trim().split('\n').slice(-10).join('\n');
  return `The build needs 2 GB of memory, and this machine has ${(memory / 1e9).toFixed(1)} GB.\n${lastLines}`;
}

function enforceBudgets() {
  // Moved out of dist/app, which is served to everyone.
  const statsFile = join(root, 'dist/app.stats.json');
  renameSync(join(root, 'dist/app/browser-stats.json'), statsFile);
  const stats = JSON.parse(readFileSync(statsFile, 'utf8'));
  const { summary, warnings, errors } = checkBundleBudgets(stats, chunk =>
    readFileSync(join(root, 'dist/app', chunk)),
  );
  console.log([summary, ...warnings].join('\n'));
  if (errors.length) throw new ToolError(`The app exceeds its budgets:\n\n${errors.join('\n\n')}`);
}

/**
 * The first screen calls some 3,000 functions. The hint makes Chromium compile the initial script in the background
 * while it downloads, instead of compiling each function on the main thread when it is first called.
 */
function addCompileHint() {
  const [name] = /main-[\w-]+\.js/.exec(readFileSync(join(root, 'dist/app/index.html'), 'utf8'));
  const file = join(root, 'dist/app', name);
  writeFileSync(file, `//# allFunctionsCalledOnLoad\n${readFileSync(file, 'utf8')}`);
}

/**
 * The home page's snapshot is painted as soon as the styles have loaded. Without the preload, the browser requests the
 * font only then, and the text changes its font a moment later.
 */
function preloadFont() {
  const font = readdirSync(join(root, 'dist/app/media')).find(name => name.startsWith('figtree-latin-wght-'));
  if (!font) throw new ToolError('The build has no font file to preload.');
  const page = join(root, 'dist/app/index.html');
  const link = `<link rel="preload" as="font" type="font/woff2" crossorigin href="media/${font}"/>`;
  writeFileSync(page, readFileSync(page, 'utf8').replace('</head>', `${link}</head>`));
}

function fingerprint() {
  const hash = createHash('sha256');
  for (const file of buildInputs.flatMap(listFiles).sort())
    if (!file.endsWith('.spec.ts')) hash.update(file).update(readFileSync(join(root, file)));
  return hash.digest('hex');
}

function listFiles(name) {
  if (statSync(join(root, name)).isFile()) return [name];
  return readdirSync(join(root, name), { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => relative(root, join(entry.parentPath ?? entry.path, entry.name)));
}

const readIfExists = file => (existsSync(file) ? readFileSync(file, 'utf8') : undefined);
