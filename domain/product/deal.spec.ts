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
  ['en', 3601, '01h 00m 01s'],
  ['en', 1000 * 3600, '1000h 00m 00s'],
  ['en', -5, '00h 00m 00s'],
  ['de', 97064, '26 Std. 57 Min. 44 Sek.'],
  ['ja-u-nu-latn', 97064, '26 時間 57 分 44 秒'],
  ['fa-u-nu-latn', 97064, '26 ساعت 57 دقیقه 44 ثانیه'],
])('counts a deal down in %s, %i seconds before its end: %s', (locale, seconds, text) => {
  expect(timeLeft(new Date(seconds * 1000), new Date(0), locale)).toBe(text);
});
