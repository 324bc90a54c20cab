import { parseResponse, stringifyRequest } from './file-urls.ts';

const stored = [
  '/files/a.webp',
  '/demo-pictures/b.webp',
  '<img src="/files/c.webp">',
  'https://shop.example/files/d.webp',
  'https://cdn.example/files/e',
];

it.each([
  ['the same server', location.origin, stored[0]],
  ['a phone app', 'https://shop.example', 'https://shop.example/files/a.webp'],
])('loads relative file URLs in %s, and sends all URLs back as they were stored', (_, backendUrl, first) => {
  const received = parseResponse(JSON.stringify(stored), backendUrl) as string[];
  expect(new URL(received[0]!, location.origin).href).toBe(new URL(first!, location.origin).href);
  expect(received[2]!.includes('src="/files/')).toBe(backendUrl === location.origin);
  expect(JSON.parse(stringifyRequest(received, backendUrl))).toEqual(stored);
});
