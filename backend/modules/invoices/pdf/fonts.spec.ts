import { buffer } from 'node:stream/consumers';
import PDFDocument from 'pdfkit';
import { expect, it } from 'vitest';
import { buildLanguageCatalog } from '#backend/modules/settings/language-catalog';
import { loadSection } from '#backend/services/translate';
import { FontFinder } from './fonts.ts';

it.each(Object.values(buildLanguageCatalog(new Date(), [])))(
  'has a font for all labels in $englishName',
  async ({ code }) => {
    const fonts = new FontFinder(code);
    const text = Object.values(await loadSection('INVOICE', code)).join('');
    expect([...text].filter(character => !fonts.find(character))).toEqual([]);
  },
);

it.each([
  ['zh', '骨', 'sc'],
  ['ja', '骨', 'jp'],
  ['ko', '骨', 'kr'],
  ['de', '骨', 'sc'],
  ['zh', '한', 'kr'],
])(
  'embeds regular and bold glyphs in the style of the language: %s %s',
  async (language, character, region) => {
    const font = new FontFinder(language).find(character)!;
    const pdf = new PDFDocument();
    pdf.font(font.regular).text(character).font(font.bold).text(character).end();
    const names = (await buffer(pdf))
      .toString('latin1')
      .matchAll(/\/FontName \/\w+\+noto-sans-(\w+)-\d+-(\d+)/g);
    expect(Array.from(names, ([, ...name]) => name)).toEqual([
      [region, '400'],
      [region, '700'],
    ]);
  },
);
