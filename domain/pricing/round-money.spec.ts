import { expect, it } from 'vitest';
import { roundMoney } from './round-money.ts';

it.each([
  [1.005, 1.01],
  [-1.005, -1.01],
  [299.997, 300],
  [0.1 + 0.2, 0.3],
  [1e9 + 0.004, 1e9],
])('%d becomes %d', (amount, rounded) => expect(roundMoney(amount)).toBe(rounded));
