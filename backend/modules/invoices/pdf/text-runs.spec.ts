import { expect, it } from 'vitest';
import { FontFinder } from './fonts.ts';
import { toTextRuns } from './text-runs.ts';

const fonts = new FontFinder('en');

it.each([
  ['the rupee sign, which is in another font', '₹12.50', ['₹', '12.50']],
  ['Hindi with its vowel signs', 'चावल 5 kg', ['चावल', ' 5 kg']],
  ['Arabic words from right to left', 'Tea شاي أخضر', ['Tea ', 'أخضر', ' ', 'شاي']],
  ['brackets in Arabic text', 'شاي (أخضر)', ['(', 'أخضر', ') ', 'شاي']],
  ['Persian digits, which the font engine reverses again', '۱۲', ['۲۱']],
  ['an amount with invisible direction marks', '\u200F5 ريال\u200F', ['ريال', ' ', '5']],
  ['characters without a font', 'a\u{F0000}', ['a', '\uFFFD']],
])('lays out %s', (_, line, runs) => {
  expect(toTextRuns(line, fonts).map(({ text }) => text)).toEqual(runs);
});
