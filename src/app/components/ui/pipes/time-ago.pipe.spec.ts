import { TimeAgoPipe } from './time-ago.pipe.ts';

const minute = 60;
const day = 24 * 60 * minute;

it.each([
  [-minute, 'en', 'Just now'],
  [28, 'en', 'Just now'],
  [29, 'en', '29 seconds ago'],
  [61, 'en', '1 minute ago'],
  [14 * day, 'en', '2 weeks ago'],
  [45 * day, 'en', '1 month ago'],
  [400 * day, 'en', '1 year ago'],
  [36, 'de', 'vor 36 Sekunden'],
  [5 * minute, 'ar-u-nu-latn', 'قبل 5 دقائق'],
])('after %s seconds, in %s: %s', (seconds, locale, text) => {
  vi.useFakeTimers({ now: new Date('2026-12-26T12:00:00Z') });
  const date = new Date(Date.now() - seconds * 1000).toISOString();
  expect(new TimeAgoPipe().transform(date, locale, 'Just now')).toBe(text);
});
