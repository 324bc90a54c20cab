import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { root } from './bootstrap.mjs';
import { unusedTopics } from '../src/app/bus/unused-topics.ts';

const appFolder = join(root, 'src/app');
const read = pattern =>
  globSync(pattern, { cwd: appFolder })
    .filter(file => !file.endsWith('.spec.ts') && !file.endsWith('unused-topics.ts'))
    .map(file => readFileSync(join(appFolder, file), 'utf8'))
    .join('\n');

const countNames = (code, pattern) => {
  const counts = new Map();
  for (const [, topic] of code.matchAll(pattern)) counts.set(topic, (counts.get(topic) ?? 0) + 1);
  return topic => counts.get(topic) ?? 0;
};

it('lists the topics that have no listener, or that nobody sends', () => {
  const declarations = read('**/*topics.ts').matchAll(/^ {2}'([\w-]+:\w+)':/gm);
  const code = read('**/*.{ts,html}');
  const countAll = countNames(code, /['"`]([\w-]+:\w+)['"`](?!:)/g);
  const countPublished = countNames(code, /publish\(\s*'([\w-]+:\w+)'/g);
  const isUnused = topic => countAll(topic) < 2 || countAll(topic) === countPublished(topic);
  const topics = new Set(Array.from(declarations, ([, topic]) => topic));
  expect([...topics].filter(isUnused).toSorted()).toEqual(unusedTopics);
});
