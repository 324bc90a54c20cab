import { expect, it } from 'vitest';
import { splitLinks } from './split-links.ts';

it.each([
  ['See https://a.example/x?y=1.', ['https://a.example/x?y=1']],
  ['(WWW.a.example), then\nwww.b.example!', ['http://WWW.a.example', 'http://www.b.example']],
  ['http://www.a.example', ['http://www.a.example']],
  [
    'Zu https://müller.example/größe und www.müller.example/menü.',
    ['https://müller.example/größe', 'http://www.müller.example/menü'],
  ],
  [
    '詳細はhttps://a.example/xのページ、www.a.exampleのページ',
    ['https://a.example/x', 'http://www.a.example'],
  ],
  ["www.a.example'da indirim, 请看www.b.example。价格是20", ['http://www.a.example', 'http://www.b.example']],
  ['file:///etc/passwd javascript:alert(1)', []],
  ['<a href="https://a.example" onclick="x()">', ['https://a.example']],
])('finds the links in %j and keeps every character', (text, links) => {
  const segments = splitLinks(text);
  expect(segments.flatMap(({ href }) => href ?? [])).toEqual(links);
  expect(segments.map(segment => segment.text).join('')).toBe(text);
});
