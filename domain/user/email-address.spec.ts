import { expect, it } from 'vitest';
import { isEmailAddress } from './email-address.ts';

it.each([
  ['asha@example.com', true, 'a typical address'],
  ['asha.menon-2_b@mail.example.co.in', true, 'single dots and hyphens, a two-part domain suffix'],
  ['asha@example.info', true, 'a four-letter top-level domain'],
  ['asha@example', false, 'no top-level domain'],
  ['asha+shop@example.com', true, 'a plus sign'],
  ['asha..menon@example.com', false, 'two dots in a row'],
  ['asha.@example.com', false, 'a dot before the @'],
  ['.asha@example.com', false, 'a dot at the start'],
  ['asha@example-.com', false, 'a hyphen before the top-level domain'],
  ['asha @example.com', false, 'a space'],
  ['asha@example.com\n', false, 'a trailing newline'],
  ['आशा@example.com', false, 'non-Latin letters'],
  [`${'a'.repeat(50_000)}!`, false, 'a long string, without catastrophic backtracking'],
])('%s: %s, %s', (text, isValid) => expect(isEmailAddress(text)).toBe(isValid));
