import { afterEach, expect, it } from 'vitest';
import { roundMoney, setCurrency } from './round-money.ts';

afterEach(() => setCurrency('INR'));

it.each([
  ['INR', 1.005, 1.01],
  ['INR', -1.005, -1.01],
  ['INR', 299.997, 300],
  ['INR', -0.001, 0],
  ['INR', 0.1 + 0.2, 0.3],
  ['INR', 1e9 + 0.004, 1e9],
  ['JPY', 213.84, 214],
  ['KRW', -0.5, -1],
  ['KWD', 1.255, 1.26],
  ['HUF', 213.84, 214],
  ['Rs', 1.005, 1.01],
])('in %s, %d becomes %d', (currency, amount, rounded) => {
  setCurrency(currency);
  expect(roundMoney(amount)).toBe(rounded);
});
