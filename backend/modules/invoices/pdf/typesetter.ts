import { toTextRuns, type TextRun } from './text-runs.ts';

export interface TextStyle {
  size: number;
  color: string;
  isBold?: boolean;
}

export interface Paragraph extends TextStyle {
  text: string;
}

/** The horizontal extent of a block of text. */
export interface Column {
  x: number;
  width: number;
  align?: 'right';
}

const LINE_HEIGHT = 1.45;
/** Bounds the height of a block, so that it always fits on a page. */
const MAX_LINES_PER_PARAGRAPH = 8;
/** With `features`, pdfkit shapes a run as a whole instead of word by word. */
const RUN_OPTIONS: PDFKit.Mixins.TextOptions = { lineBreak: false, baseline: 'alphabetic', features: [] };

const graphemes = new Intl.Segmenter();

/** Measures, wraps and draws text in any of the supported scripts. */
export class Typesetter {
  private readonly pdf: PDFKit.PDFDocument;
  /** Shaping is the expensive step, and most texts are measured several times. */
  private readonly widths = new Map<string, number>();

  constructor(pdf: PDFKit.PDFDocument) {
    this.pdf = pdf;
  }

  heightOf(paragraphs: readonly Paragraph[], { width }: Column): number {
    return this.wrap(paragraphs, width).reduce((height, { size }) => height + size * LINE_HEIGHT, 0);
  }

  /** Draws the paragraphs from `top` down, and returns the position below them. */
  draw(paragraphs: readonly Paragraph[], { x, width, align }: Column, top: number): number {
    let y = top;
    for (const line of this.wrap(paragraphs, width)) {
      let left = align ? x + width - this.widthOf(line) : x;
      for (const run of toTextRuns(line.text)) {
        this.select(run, line)
          .fillColor(line.color)
          .text(run.text, left, y + line.size * 1.1, RUN_OPTIONS);
        left += this.widthOfRun(run, line);
      }
      y += line.size * LINE_HEIGHT;
    }
    return y;
  }

  private wrap(paragraphs: readonly Paragraph[], width: number): Paragraph[] {
    return paragraphs.flatMap(paragraph => {
      const fits = (text: string) => this.widthOf({ ...paragraph, text }) <= width;
      const lines: string[] = [];
      for (const word of paragraph.text.match(/[^\s\p{Control}]+/gu) ?? []) {
        const parts = fits(word) ? [word] : Array.from(graphemes.segment(word), ({ segment }) => segment);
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
    return toTextRuns(line.text).reduce((width, run) => width + this.widthOfRun(run, line), 0);
  }

  private widthOfRun(run: TextRun, style: TextStyle): number {
    const key = `${style.size} ${style.isBold ?? false} ${run.text}`;
    const width = this.widths.get(key) ?? this.select(run, style).widthOfString(run.text, RUN_OPTIONS);
    this.widths.set(key, width);
    return width;
  }

  private select({ font }: TextRun, { size, isBold }: TextStyle): PDFKit.PDFDocument {
    return this.pdf.font(isBold ? font.boldFile : font.regularFile, size);
  }
}
