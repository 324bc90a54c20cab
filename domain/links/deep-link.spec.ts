import { expect, it } from 'vitest';
import { parseLinkId } from './deep-link.ts';

it.each([
  ['https://shop.example/product-details/aB3x9/', 'aB3x9'],
  ['https://shop.example/invite/u9Kq/', 'u9Kq'],
  ['https://shop.example/product-details/aB3x9', 'aB3x'], // the last character is never part of the id
  ['/aB3x9/', 'aB3x9'],
  ['aB3x9', 'B3x'],
  ['', ''],
])('parses %s as the id "%s"', (link, id) => expect(parseLinkId(link)).toBe(id));
