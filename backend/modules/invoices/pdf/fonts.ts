import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

const resolve = createRequire(import.meta.url).resolve;

/** One subset of Noto Sans. A PDF embeds only the glyphs that it uses. */
export interface Font {
  covers(character: string): boolean;
  /** These are `.woff` files, because pdfkit cannot embed `.woff2`. */
  regularFile: string;
  boldFile: string;
}

function loadFont(family: string, subset: string): Font {
  const unicodeFile = resolve(`@fontsource/${family}/unicode.json`);
  const ranges = (JSON.parse(readFileSync(unicodeFile, 'utf8')) as Record<string, string>)[subset]!;
  // "U+0600-06FF,U+204F" becomes a character class.
  const pattern = new RegExp(`[${ranges.replaceAll(/(?:,?U\+)?([\dA-F]+)/gi, '\\u{$1}')}]`, 'u');
  const file = (weight: number) =>
    resolve(`@fontsource/${family}/files/${family}-${subset}-${weight}-normal.woff`);
  return { covers: character => pattern.test(character), regularFile: file(400), boldFile: file(700) };
}

const baseSubsets = ['latin', 'latin-ext', 'cyrillic', 'cyrillic-ext', 'greek', 'vietnamese', 'devanagari'];
const scripts = [
  'arabic',
  'bengali',
  'gujarati',
  'gurmukhi',
  'kannada',
  'malayalam',
  'oriya',
  'tamil',
  'telugu',
  'thai',
];

/** In order of preference. Chinese, Japanese and Korean are left out for their size. */
export const fonts: readonly Font[] = [
  ...baseSubsets.map(subset => loadFont('noto-sans', subset)),
  ...scripts.map(script => loadFont(`noto-sans-${script}`, script)),
];

export const findFont = (character: string): Font | undefined => fonts.find(font => font.covers(character));

export const isPrintable = (text: string): boolean => Array.from(text).every(findFont);
