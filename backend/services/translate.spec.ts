import { readFile } from 'node:fs/promises';
import { expect, it, vi } from 'vitest';
import { loadSection } from './translate.ts';

vi.mock('node:fs/promises', { spy: true });

it('reads the labels of a language again after a failure', async () => {
  vi.mocked(readFile).mockRejectedValueOnce(new Error('EMFILE: too many open files'));
  const readLabel = async () => (await loadSection('SHARED', 'de')).cancel;
  expect([await readLabel(), await readLabel()]).toEqual(['Cancel', 'Abbrechen']);
});
