import { TimeAgoPipe } from './time-ago.pipe.ts';

const minute = 60;
const day = 24 * 60 * minute;

it.each([
  [-minute, 'Just now'],
  [28, 'Just now'],
  [29, '29 seconds ago'],
  [61, '1 minute ago'],
  [14 * day, '2 weeks ago'],
  [45 * day, '1 month ago'],
  [400 * day, '1 year ago'],
])('after %s seconds: %s', (seconds, text) => {
  vi.useFakeTimers({ now: new Date('2026-12-26T12:00:00Z') });
  expect(new TimeAgoPipe().transform(new Date(Date.now() - seconds * 1000).toISOString())).toBe(text);
  vi.useRealTimers();
});
