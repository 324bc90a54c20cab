import { parseResponse } from './parse-response.ts';

const images = [
  '/files/a.webp',
  '/demo-pictures/b.webp',
  '<img src="/files/c.webp">',
  'https://cdn.example/files/d',
];
const text = JSON.stringify(images);

it('gives relative file URLs the address of the server, unless the page is from there', () => {
  expect(parseResponse(text, location.origin)).toEqual(images);
  expect(parseResponse(text, 'https://shop.example')).toEqual([
    'https://shop.example/files/a.webp',
    'https://shop.example/demo-pictures/b.webp',
    '<img src="https://shop.example/files/c.webp">',
    'https://cdn.example/files/d',
  ]);
});
