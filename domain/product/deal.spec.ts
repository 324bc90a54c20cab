import { expect, it } from 'vitest';
import { activeDeal } from './deal.ts';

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
