import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { Failure, root } from './bootstrap.mjs';
import { run } from './run.mjs';

const madeOf = ['angular.json', 'package-lock.json', 'tsconfig.json', 'tsconfig.app.json', 'domain', 'src'];
const stamp = join(root, 'dist/app.built-from');

/** Builds the app into dist/app, if what it is made of has changed since. */
export async function buildApp(node) {
  const sources = fingerprint();
  if (readIfThere(stamp) === sources) return;
  console.log('Building the app ...');
  rmSync(stamp, { force: true });
  const { ok, output } = await run(node, [
    'node_modules/@angular/cli/bin/ng.js',
    'build',
    '--progress=false',
  ]);
  if (!ok) throw new Failure(`The app does not build:\n${output}`);
  writeFileSync(stamp, sources);
}

function fingerprint() {
  const hash = createHash('sha256');
  for (const file of madeOf.flatMap(filesIn).sort())
    if (!file.endsWith('.spec.ts')) hash.update(file).update(readFileSync(join(root, file)));
  return hash.digest('hex');
}

function filesIn(name) {
  if (statSync(join(root, name)).isFile()) return [name];
  return readdirSync(join(root, name), { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => relative(root, join(entry.parentPath ?? entry.path, entry.name)));
}

const readIfThere = file => (existsSync(file) ? readFileSync(file, 'utf8') : undefined);
