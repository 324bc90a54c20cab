import { textDirection } from '#domain/language/text-direction';
import { FontFinder } from './fonts.ts';
import { toTextRuns, type TextRun } from './text-runs.ts';

export interface TextStyle {
  size: number;
  color: string;
  isBold?: boolean;
}

export interface Paragraph extends TextStyle {
  text: string;
}

/** The horizontal extent of a block. */
export interface Column {
  /** The distance from the side of the page where lines start. */
  x: number;
  width: number;
  align?: 'end';
}

const LINE_HEIGHT = 1.45;
/** Bounds the height of a block, so that it always fits on a page. */
const MAX_LINES_PER_PARAGRAPH = 8;
/** With `features`, pdfkit shapes a run as a whole instead of word by word. */
const RUN_OPTIONS: PDFKit.Mixins.TextOptions = { lineBreak: false, baseline: 'alphabetic', features: [] };

const graphemeSegmenter = new Intl.Segmenter();
const wordSegmenter = new Intl.Segmenter(undefined, { granularity: 'word' });
/** No-break spaces join the parts of an amount, such as 1 234,50 €. */
const WORDS = /(?:[^\s\p{Control}]|[\u00A0\u202F])+/gu;

/** Measures, wraps and draws text in any of the supported scripts. A right-to-left layout is mirrored. */
export class Typesetter {
  private readonly pdf: PDFKit.PDFDocument;
  private readonly fonts: FontFinder;
  private readonly isRightToLeft: boolean;
  /** Shaping is the expensive step, and most texts are measured several times. */
  private readonly widths = new Map<string, number>();

  constructor(pdf: PDFKit.PDFDocument, language: string) {
    this.pdf = pdf;
    this.fonts = new FontFinder(language);
    this.isRightToLeft = textDirection(language) === 'rtl';
  }

  /** Returns the left edge of a block, and the side to which its content is aligned. */
  place({ x, width, align }: Column): { left: number; align: 'left' | 'right' } {
    return {
      left: this.isRightToLeft ? this.pdf.page.width - x - width : x,
      align: (align === 'end') === this.isRightToLeft ? 'left' : 'right',
    };
  }

  heightOf(paragraphs: readonly Paragraph[], { width }: Column): number {
    return this.wrap(paragraphs, width).reduce((height, { size }) => height + size * LINE_HEIGHT, 0);
  }

  /** Draws the paragraphs from `top` down, and returns the position below them. */
  draw(paragraphs: readonly Paragraph[], column: Column, top: number): number {
    const { left: columnLeft, align } = this.place(column);
    let y = top;
    for (const line of this.wrap(paragraphs, column.width)) {
      let left = columnLeft + (align === 'right' ? column.width - this.widthOf(line) : 0);
      for (const run of toTextRuns(line.text, this.fonts)) {
        this.select(run, line)
          .fillColor(line.color)
          .text(run.text, left, y + line.size * 1.1, RUN_OPTIONS);
        left += this.widthOfRun(run, line);
      }
      y += line.size * LINE_HEIGHT;
    }
    return y;
  }

  /** Returns the width in which no word is split. */
  minimumWidthOf(paragraph: Paragraph): number {
    const words = paragraph.text.match(WORDS) ?? [];
    return Math.max(0, ...words.map(text => this.widthOf({ ...paragraph, text })));
  }

  private wrap(paragraphs: readonly Paragraph[], width: number): Paragraph[] {
    return paragraphs.flatMap(paragraph => {
      const fits = (text: string) => this.widthOf({ ...paragraph, text }) <= width;
      const lines: string[] = [];
      for (const word of paragraph.text.match(WORDS) ?? []) {
        const parts = fits(word)
          ? [word]
          : splitIntoWords(word).flatMap(part => (fits(part) ? part : splitIntoGraphemes(part)));
        for (const [index, part] of parts.entries()) {
          const extended = `${lines.at(-1) ?? ''}${index ? '' : ' '}${part}`;
          if (lines.length && fits(extended)) lines[lines.length - 1] = extended;
          else if (lines.length < MAX_LINES_PER_PARAGRAPH) lines.push(part);
          else return lines.with(-1, `${lines.at(-1) ?? ''}…`).map(text => ({ ...paragraph, text }));
        }
      }
      return lines.map(text => ({ ...paragraph, text }));
    });
  }

  private widthOf(line: Paragraph): number {
    return toTextRuns(line.text, this.fonts).reduce((width, run) => width + this.widthOfRun(run, line), 0);
  }

  private widthOfRun(run: TextRun, style: TextStyle): number {
    const key = `${style.size} ${style.isBold ?? false} ${run.text}`;
    const width = this.widths.get(key) ?? this.select(run, style).widthOfString(run.text, RUN_OPTIONS);
    this.widths.set(key, width);
    return width;
  }

  private select({ font }: TextRun, { size, isBold }: TextStyle): PDFKit.PDFDocument {
    return this.pdf.font(isBold ? font.bold : font.regular, size);
  }
}

const splitIntoGraphemes = (text: string) =>
  Array.from(graphemeSegmenter.segment(text), ({ segment }) => segment);

/** Splits text without spaces, such as Japanese or Thai, into its words. Punctuation stays with its word. */
function splitIntoWords(text: string): string[] {
  const words: string[] = [];
  for (const { segment, isWordLike } of wordSegmenter.segment(text)) {
    const last = words.at(-1) ?? '';
    const isOpeningBracket = /^\p{Ps}/u.test(segment);
    if (/\p{Ps}$/u.test(last) || (last && !isWordLike && !isOpeningBracket))
      words[words.length - 1] = last + segment;
    else words.push(segment);
  }
  return words;
}
