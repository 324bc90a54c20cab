import { expect, it } from 'vitest';
import { isEmailAddress } from './email-address.ts';

it.each([
  ['asha@example.com', true, 'the usual form'],
  ['asha.menon-2_b@mail.example.co.in', true, 'single dots and hyphens, an ending of two parts'],
  ['asha@example.info', false, 'the ending has four letters'],
  ['asha@example', false, 'no ending'],
  ['asha+shop@example.com', false, 'a plus sign'],
  ['asha..menon@example.com', false, 'two dots in a row'],
  ['asha.@example.com', false, 'a dot before the @'],
  ['.asha@example.com', false, 'a dot at the start'],
  ['asha@example-.com', false, 'a hyphen before the ending'],
  ['asha @example.com', false, 'a blank'],
  ['asha@example.com\n', false, 'a line end'],
  ['आशा@example.com', false, 'other than Latin letters'],
  [`${'a'.repeat(50_000)}!`, false, 'a long text, judged at once'],
])('%s: %s, %s', (text, isTaken) => expect(isEmailAddress(text)).toBe(isTaken));
