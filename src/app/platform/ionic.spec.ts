import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** What the app loads at its start, by way of the imports that are no types and wait for nobody. */
function loadedWith(file: string, known = new Set<string>()): Set<string> {
  if (known.has(file) || !existsSync(file)) return known;
  known.add(file);
  for (const [, path] of importsOf(file))
    if (path.startsWith('.')) loadedWith(join(dirname(file), path), known);
    else if (path.startsWith('#app/')) loadedWith(`src/${path.slice(1)}.ts`, known);
  return known;
}

const importsOf = (file: string) =>
  readFileSync(file, 'utf8').matchAll(/^(?:im|ex)port (?!type\b)(?:[^;']*from )?'([^']+)';/gm);

it('keeps what only later screens need of Ionic out of the start', () => {
  const first = [...loadedWith('src/main.ts')];
  expect(first.length).toBeGreaterThan(100);
  const heavy = first.filter(file => [...importsOf(file)].some(([, path]) => path === '@ionic/angular'));
  expect(heavy, 'These files take Ionic from platform/ionic.ts').toEqual([]);
});
