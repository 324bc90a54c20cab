import { expect, it } from 'vitest';
import { piecesPerPack } from './pack.ts';

it.each([
  ['6', 6],
  ['12 pcs', 12],
  ['a handful', 1],
  ['-6', 1],
])('counts the pieces in "%s": %i', (weight, pieces) => expect(piecesPerPack(weight)).toBe(pieces));
