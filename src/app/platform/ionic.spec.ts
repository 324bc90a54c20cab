import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Imported statically, but used only in an `@defer` block, so the compiler loads them on demand. */
const deferredFiles = ['src/app/components/widgets/widget-form.component.ts'];

/** Collects the files in the initial bundle by following static, non-type imports. */
function collectEagerImports(file: string, visited = new Set<string>()): Set<string> {
  if (visited.has(file) || deferredFiles.includes(file) || !existsSync(file)) return visited;
  visited.add(file);
  for (const [, path] of readImports(file))
    if (path.startsWith('.')) collectEagerImports(join(dirname(file), path), visited);
    else if (path.startsWith('#app/')) collectEagerImports(`src/${path.slice(1)}.ts`, visited);
  return visited;
}

const readImports = (file: string) =>
  readFileSync(file, 'utf8').matchAll(/^(?:im|ex)port (?!type\b)(?:[^;']*from )?'([^']+)';/gm);

it('keeps the parts of Ionic that later pages need out of the initial bundle', () => {
  const initialFiles = [...collectEagerImports('src/main.ts')];
  expect(initialFiles.length).toBeGreaterThan(100);
  const offenders = initialFiles.filter(file =>
    [...readImports(file)].some(([, path]) => /\/ionic-(lazy|staff)/.test(path)),
  );
  expect(offenders, 'Move what these files need to platform/ionic.ts').toEqual([]);
});
