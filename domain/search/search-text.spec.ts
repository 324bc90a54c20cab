import { expect, it } from 'vitest';
import { isSearchable } from './search-text.ts';

it.each([
  ['', false],
  ['te', false],
  ['tea', true],
  ['茶', true],
  ['쌀', true],
  ['かに', true],
])('a search for "%s" starts: %s', (text, starts) => expect(isSearchable(text)).toBe(starts));
