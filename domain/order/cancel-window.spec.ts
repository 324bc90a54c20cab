import { expect, it } from 'vitest';
import { cancelDeadline } from './cancel-window.ts';

it.each([
  [undefined, Infinity],
  ['', Infinity],
  ['0:30', 30_000],
  [' 5 min:0', 300_000],
  ['5', -Infinity],
  ['x:10', -Infinity],
])('reads the cancellation window %j', (window, deadline) => {
  expect(cancelDeadline(new Date(0), window)).toBe(deadline);
});
