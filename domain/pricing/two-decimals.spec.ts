import { expect, it } from 'vitest';
import { twoDecimals } from './two-decimals.ts';

it.each([
  [1.005, 1.01],
  [-1.005, -1.01],
  [299.997, 300],
  [0.1 + 0.2, 0.3],
  [1e9 + 0.004, 1e9],
])('%d becomes %d', (amount, rounded) => expect(twoDecimals(amount)).toBe(rounded));
