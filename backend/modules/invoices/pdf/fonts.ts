import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { create, type Font as FontProgram } from 'fontkit';

const resolve = createRequire(import.meta.url).resolve;

/** One subset of Noto Sans. A PDF embeds only the glyphs that it uses. */
export interface Font {
  covers(character: string): boolean;
  /** A file, or the font itself. */
  regular: string | FontProgram;
  bold: string | FontProgram;
}

/** Lists the subsets of a font package, each with a test for its characters. */
function readSubsets(packageName: string): [name: string, covers: Font['covers']][] {
  const file = resolve(`${packageName}/unicode.json`);
  return Object.entries(JSON.parse(readFileSync(file, 'utf8')) as Record<string, string>).map(
    ([name, ranges]) => {
      // "U+0600-06FF,U+204F" becomes a character class.
      const list = ranges.replaceAll('U+', '').replaceAll('-', '}-\\u{').replaceAll(',', '}\\u{');
      const pattern = new RegExp(`[\\u{${list}}]`, 'u');
      return [name, character => pattern.test(character)];
    },
  );
}

function loadFonts(family: string, subsets: readonly string[]): Font[] {
  const tests = new Map(readSubsets(`@fontsource/${family}`));
  return subsets.map(subset => {
    const file = (weight: number) =>
      resolve(`@fontsource/${family}/files/${family}-${subset}-${weight}-normal.woff`);
    return { covers: tests.get(subset)!, regular: file(400), bold: file(700) };
  });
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

/** In order of preference. */
const fonts: readonly Font[] = [
  ...loadFonts('noto-sans', baseSubsets),
  ...scripts.flatMap(script => loadFonts(`noto-sans-${script}`, [script])),
];

export const defaultFont = fonts[0]!;

/** One of the hundred files that a Chinese, Japanese or Korean font is split into. It is read when it is first needed. */
class FontSlice implements Font {
  private readonly family: string;
  private readonly name: string;
  private readonly isListed: Font['covers'];
  private variableFont?: FontProgram;
  private readonly instances = new Map<number, FontProgram>();

  constructor(family: string, number: string, isListed: Font['covers']) {
    this.family = family;
    this.name = `${family}-${number}`;
    this.isListed = isListed;
  }

  /** The package also lists characters that the font lacks. */
  covers(character: string): boolean {
    return this.isListed(character) && this.open().hasGlyphForCodePoint(character.codePointAt(0)!);
  }

  get regular(): FontProgram {
    return this.instance(400);
  }

  get bold(): FontProgram {
    return this.instance(700);
  }

  private open(): FontProgram {
    const path = `@fontsource-variable/${this.family}/files/${this.name}-wght-normal.woff2`;
    return (this.variableFont ??= create(readFileSync(resolve(path))) as FontProgram);
  }

  private instance(weight: number): FontProgram {
    let instance = this.instances.get(weight);
    if (!instance) {
      instance = this.open().getVariation({ wght: weight });
      // All weights have the same name, and pdfkit takes fonts of one name and file for the same font.
      Object.defineProperty(instance, 'postscriptName', { value: `${this.name}-${weight}` });
      this.instances.set(weight, instance);
    }
    return instance;
  }
}

const slices = new Map<string, readonly FontSlice[]>();

function loadSlices(region: string): readonly FontSlice[] {
  const family = `noto-sans-${region}`;
  const loaded =
    slices.get(region) ??
    // Slices have a number, as in "[42]". The other subsets are those of `fonts`.
    readSubsets(`@fontsource-variable/${family}`).flatMap(([subset, isListed]) => {
      const number = /\d+/.exec(subset)?.[0];
      return number ? new FontSlice(family, number, isListed) : [];
    });
  slices.set(region, loaded);
  return loaded;
}

const regionOfLanguage: Partial<Record<string, string>> = { zh: 'sc', ja: 'jp', ko: 'kr' };

/** Finds a font for each character. Chinese, Japanese and Korean share many, but draw them differently. */
export class FontFinder {
  private readonly regions: ReadonlySet<string>;
  private readonly found = new Map<string, Font | undefined>();

  constructor(language: string) {
    this.regions = new Set([regionOfLanguage[language] ?? 'sc', 'sc', 'jp', 'kr']);
  }

  find(character: string): Font | undefined {
    if (!this.found.has(character)) this.found.set(character, this.search(character));
    return this.found.get(character);
  }

  private search(character: string): Font | undefined {
    const covers = (font: Font) => font.covers(character);
    const font = fonts.find(covers);
    if (font) return font;
    for (const region of this.regions) {
      const slice = loadSlices(region).find(covers);
      if (slice) return slice;
    }
    return undefined;
  }
}
