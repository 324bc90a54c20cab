import { expect, it } from 'vitest';
import { activeDeal, timeLeft } from './deal.ts';

const period = { uid: '', at: new Date('2026-12-26T12:00:00Z'), timeZone: 'Asia/Kolkata' };
const end = { date: '2026-12-27T09:00', time: '2026-12-27T09:00' };

it.each([
  ['2026-12-26T17:29', 10],
  ['2026-12-26T17:30', undefined],
  ['2026-13-45T99:99', undefined],
  ['soon', undefined],
])('applies a deal that starts at "%s" at 17:30: %s percent', (start, percent) => {
  const deal = { isAllowed: true, discount: 10, start: { date: start, time: start }, end };
  expect(activeDeal(deal, period)?.percent).toBe(percent);
});

it.each([
  [97064, ['26', '57', '44']],
  [1000 * 3600, ['1000', '00', '00']],
  [-5, ['00', '00', '00']],
])('counts a deal down, %i seconds before its end: %j', (seconds, parts) => {
  expect(Object.values(timeLeft(new Date(seconds * 1000), new Date(0)))).toEqual(parts);
});
