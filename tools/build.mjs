import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { ToolError, root } from './bootstrap.mjs';
import { run } from './run.mjs';

const buildInputs = [
  'angular.json',
  'package-lock.json',
  'tsconfig.json',
  'tsconfig.app.json',
  'domain',
  'src',
];
const stamp = join(root, 'dist/app.built-from');

/** Builds the app into dist/app if its sources have changed since the last build. */
export async function buildApp(node) {
  const sources = fingerprint();
  if (readIfExists(stamp) === sources) return;
  console.log('Building the app ...');
  rmSync(stamp, { force: true });
  const { ok, output } = await run(node, [
    'node_modules/@angular/cli/bin/ng.js',
    'build',
    '--progress=false',
  ]);
  if (!ok) throw new ToolError(`The app does not build:\n${output}`);
  writeFileSync(stamp, sources);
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
