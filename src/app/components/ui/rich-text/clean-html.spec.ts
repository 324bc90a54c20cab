import { cleanHtml } from './clean-html.ts';

it.each([
  ['<img src="x" onerror="alert(1)">', 'an event handler', 'onerror'],
  ['<a href="javascript:alert(1)">more</a>', 'a script behind a link', 'javascript'],
  ['<p style="position: fixed; inset: 0">Log in again</p>', 'a text that covers the page', 'position'],
  ['<p style="background: url(https://spy.example/a.png)">Hello</p>', 'a file from elsewhere', 'url('],
  ['<form action="https://spy.example"><input name="card"></form>', 'a form', 'card'],
])('%s loses %s', (written, _, danger) => {
  expect(cleanHtml(written)).not.toContain(danger);
});

it('keeps what the editor writes', () => {
  const written = '<h2>Fresh</h2><p style="text-align: center;"><b>Apples</b></p><ol><li>one</li></ol>';
  expect(cleanHtml(written)).toBe(written);
});
