import { expect, it } from 'vitest';
import { toSafeExternalUrl } from './external-url.ts';

it.each([
  ['https://social.example/velmora', 'https://social.example/velmora'],
  [' social.example/velmora', 'https://social.example/velmora'],
  ['tel:+910000000000', 'tel:+910000000000'],
  ['javascript:alert(1)', undefined],
  [' JavaScript:alert(1)', undefined],
  ['', undefined],
  [undefined, undefined],
])('"%s" opens %s', (input, expected) => expect(toSafeExternalUrl(input)).toBe(expected));
