import { expect, it } from 'vitest';
import { suggestPickupTime } from './pickup-time.ts';

it.each([
  ['10:00', '10:30'],
  ['23:45', '23:59'],
])('suggests a pickup time later on the same day: at %s, %s', (now, time) => {
  expect(suggestPickupTime(new Date(`2026-12-27T${now}`))).toEqual(new Date(`2026-12-27T${time}`));
});
