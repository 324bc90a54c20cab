import { cleanHtml } from './clean-html.ts';

it.each([
  ['<img src="x" onerror="alert(1)">', 'an event handler', 'onerror'],
  ['<a href="javascript:alert(1)">more</a>', 'a javascript: URL', 'javascript'],
  ['<p style="position: fixed; inset: 0">Log in again</p>', 'positioning that covers the page', 'position'],
  ['<a href="/" style="transform: scale(50)">Pay here</a>', 'a transform that covers the page', 'transform'],
  ['<a href="/" style="display: block; height: 900vh; margin-top: -900px">Pay</a>', 'its size', '900'],
  ['<dialog open>Log in again</dialog>', 'a dialog', 'dialog'],
  ['<p style="background: url(https://spy.example/a.png)">Hello</p>', 'an external resource', 'url('],
  ['<img src="a.png" srcset="https://spy.example/a.png 2x">', "an image's other sources", 'spy'],
  ['<form action="https://spy.example"><input name="card"></form>', 'a form', 'card'],
])('sanitizes %s by removing %s', (html, _, forbidden) => {
  expect(cleanHtml(html)).not.toContain(forbidden);
});

it('preserves the markup that the rich text editor produces', () => {
  const html =
    '<h2>Fresh</h2><p style="text-align: center;"><b style="font-size: 20px;">Apples</b></p><ol><li>one</li></ol>' +
    '<img src="a.png" style="width: 50%;">';
  expect(cleanHtml(html)).toBe(html);
});
