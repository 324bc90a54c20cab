import { buffer } from 'node:stream/consumers';
import PDFDocument from 'pdfkit';
import { formatMoney } from '#domain/pricing/format-money';
import { fillLabel } from '#backend/services/translate';
import type { Invoice, InvoiceLine, Party } from '../invoice.ts';
import { Typesetter, type Column, type Paragraph, type TextStyle } from './typesetter.ts';

// An A4 page, in points.
const MARGIN = 40;
const WIDTH = 595.28 - 2 * MARGIN;
const BOTTOM = 841.89 - 56;
const CELL_PADDING = 4;

const INK = '#1c1917';
const GRAY = '#625b55';
const BODY: TextStyle = { size: 8.5, color: INK };
const STRONG: TextStyle = { ...BODY, isBold: true };
const NOTE: TextStyle = { size: 7.5, color: GRAY };
const HEADING: TextStyle = { ...NOTE, isBold: true };
const NAME: TextStyle = { size: 11, color: INK, isBold: true };
const TITLE: TextStyle = { size: 18, color: INK, isBold: true };

const leftHalf: Column = { x: MARGIN, width: WIDTH / 2 - 20 };
const rightHalf: Column = { x: MARGIN + WIDTH / 2 + 20, width: WIDTH / 2 - 20 };

interface TableColumn {
  heading: string;
  /** Missing: takes the remaining width. */
  width?: number;
  cell(line: InvoiceLine, index: number): readonly Paragraph[];
}

const styled = (text: string, style = BODY): Paragraph => ({ ...style, text });

export function renderInvoice(invoice: Invoice): Promise<Buffer> {
  const info = { Title: `${invoice.title} ${invoice.references[0]?.[1]}`, Author: invoice.seller.name };
  const pdf = new PDFDocument({ size: 'A4', margin: 0, bufferPages: true, info });
  new InvoiceLayout(pdf, invoice).draw();
  pdf.end();
  return buffer(pdf);
}

class InvoiceLayout {
  private readonly pdf: PDFKit.PDFDocument;
  private readonly invoice: Invoice;
  private readonly text: Typesetter;
  /** The top of the free space on the current page. */
  private y = MARGIN;

  constructor(pdf: PDFKit.PDFDocument, invoice: Invoice) {
    this.pdf = pdf;
    this.invoice = invoice;
    this.text = new Typesetter(pdf, invoice.language);
  }

  draw(): void {
    this.drawLetterhead();
    this.drawRecipients();
    this.drawTable();
    this.drawSummary();
    this.drawPageNumbers();
  }

  private drawLetterhead(): void {
    const { logo, seller, title, references } = this.invoice;
    if (logo) this.drawImage(logo, { x: MARGIN, width: 120 }, MARGIN, 44);
    const heading = [
      styled(title, TITLE),
      ...references.map(([label, value]) => styled(`${label}: ${value}`)),
    ];
    this.y = Math.max(
      this.text.draw(describeParty(seller), leftHalf, MARGIN + (logo ? 50 : 6)),
      this.text.draw(heading, { ...rightHalf, align: 'end' }, MARGIN),
    );
    this.y += 12;
    this.drawRule();
  }

  private drawRecipients(): void {
    const bottoms = this.invoice.recipients.map((party, index) =>
      this.text.draw(
        [styled(party.heading, NOTE), ...describeParty(party)],
        index ? rightHalf : leftHalf,
        this.y + 12,
      ),
    );
    this.y = Math.max(...bottoms) + 16;
  }

  private tableColumns(): TableColumn[] {
    const { taxNames, lines, labels } = this.invoice;
    const money = (amount?: number) => [styled(amount === undefined ? '' : this.formatAmount(amount))];
    const amountColumn = (
      heading: string,
      amountOf: (line: InvoiceLine) => number | undefined,
    ): TableColumn => {
      const cell = (line: InvoiceLine) => money(amountOf(line));
      return { heading, width: this.fitColumn(heading, lines.flatMap(cell)), cell };
    };
    const taxColumn = (name: string, index: number): TableColumn => {
      const column = amountColumn(name, ({ taxes }) => taxes[index]);
      const rate = ({ taxRate }: InvoiceLine) =>
        styled(
          this.formatNumber(taxRate / taxNames.length / 100, { style: 'percent', maximumFractionDigits: 3 }),
          NOTE,
        );
      // A rate can be longer than the amounts, such as 8.875%.
      const width = Math.max(column.width!, this.fitColumn(name, lines.map(rate)));
      return { ...column, width, cell: (line, row) => [...column.cell(line, row), rate(line)] };
    };
    const quantityCell = ({ quantity }: InvoiceLine) => [
      styled(quantity === undefined ? '' : this.formatNumber(quantity)),
    ];
    const hasDiscounts = lines.some(({ discount }) => discount);
    return [
      { heading: '#', width: 24, cell: (_, index) => [styled(`${index + 1}`, { ...BODY, color: GRAY })] },
      { heading: labels.item, cell: ({ name, details }) => [styled(name), styled(details, NOTE)] },
      {
        heading: labels.qty,
        width: this.fitColumn(labels.qty, lines.flatMap(quantityCell)),
        cell: quantityCell,
      },
      amountColumn(labels.price, ({ unitPrice }) => unitPrice),
      ...(hasDiscounts ? [amountColumn(labels.discount, ({ discount }) => discount || undefined)] : []),
      ...(taxNames.length ? [amountColumn(labels.taxable, ({ taxable }) => taxable)] : []),
      ...taxNames.map(taxColumn),
      amountColumn(labels.total, ({ total }) => total),
    ];
  }

  /** Returns a width in which neither an amount nor a word of the heading is split. */
  private fitColumn(heading: string, cells: readonly Paragraph[]): number {
    const contents = [styled(heading, HEADING), ...cells].map(content => this.text.minimumWidthOf(content));
    return Math.ceil(Math.max(...contents)) + 2 * CELL_PADDING;
  }

  private formatAmount(amount: number): string {
    return formatMoney(amount, this.invoice.currencyCode, this.invoice.language);
  }

  private formatNumber(value: number, options?: Intl.NumberFormatOptions): string {
    return value.toLocaleString(`${this.invoice.language}-u-nu-latn`, options);
  }

  /** Rows are never split, and every page repeats the headings. */
  private drawTable(): void {
    const columns = this.tableColumns();
    const positions = positionColumns(columns);
    const headings = columns.map(({ heading }) => [styled(heading, HEADING)]);
    const heightOf = (cells: readonly (readonly Paragraph[])[]) =>
      Math.max(...cells.map((cell, index) => this.text.heightOf(cell, positions[index]!))) + 2 * CELL_PADDING;
    const drawRow = (cells: readonly (readonly Paragraph[])[]) => {
      for (const [index, cell] of cells.entries())
        this.text.draw(cell, positions[index]!, this.y + CELL_PADDING);
      this.y += heightOf(cells);
    };
    const drawHeadings = () => {
      this.pdf.rect(MARGIN, this.y, WIDTH, heightOf(headings)).fill('#f3f1ed');
      drawRow(headings);
    };

    drawHeadings();
    for (const [index, line] of this.invoice.lines.entries()) {
      const cells = columns.map(column => column.cell(line, index));
      if (this.breakPageFor(heightOf(cells))) drawHeadings();
      drawRow(cells);
      this.drawRule();
    }
  }

  private drawSummary(): void {
    const { summary, signature, seller, labels } = this.invoice;
    const captions: Column = { x: rightHalf.x, width: rightHalf.width - CELL_PADDING };
    const amounts: Column = { ...captions, align: 'end' };
    const signer = [styled(fillLabel(labels.signature, { name: seller.name }), STRONG)];
    this.breakPageFor(summary.length * 15 + this.text.heightOf(signer, amounts) + 100);
    this.y += 8;
    for (const { label, amount, isTotal } of summary) {
      const style = isTotal ? NAME : BODY;
      if (isTotal) this.drawRule(rightHalf.x);
      const top = this.y + (isTotal ? 4 : 0);
      this.text.draw([styled(label, style)], captions, top);
      this.y = this.text.draw([styled(this.formatAmount(amount), style)], amounts, top) + 2.5;
    }
    this.y = this.text.draw(signer, amounts, this.y + 18);
    const signatureColumn: Column = { x: amounts.x + amounts.width - 120, width: 120, align: 'end' };
    if (signature) this.drawImage(signature, signatureColumn, this.y + 2, 40);
    this.text.draw([styled(labels.authorized_signatory, NOTE)], amounts, this.y + 44);
  }

  private drawPageNumbers(): void {
    const { count } = this.pdf.bufferedPageRange();
    for (let page = 0; page < count; page++) {
      this.pdf.switchToPage(page);
      this.text.draw([styled(this.pdf.info.Title ?? '', NOTE)], leftHalf, BOTTOM + 16);
      this.text.draw(
        [styled(fillLabel(this.invoice.labels.page, { page: page + 1, count }), NOTE)],
        { ...rightHalf, align: 'end' },
        BOTTOM + 16,
      );
    }
  }

  /** Starts a new page unless `height` fits on this one, and returns whether it did. */
  private breakPageFor(height: number): boolean {
    if (this.y + height <= BOTTOM) return false;
    this.pdf.addPage();
    this.y = MARGIN;
    return true;
  }

  private drawImage(image: Uint8Array, column: Column, top: number, height: number): void {
    const { left, align } = this.text.place(column);
    // pdfkit aligns to the left by default.
    const options = {
      fit: [column.width, height],
      ...(align === 'right' && { align }),
    } satisfies PDFKit.Mixins.ImageOption;
    this.pdf.image(Buffer.from(image), left, top, options);
  }

  private drawRule(x = MARGIN): void {
    const width = MARGIN + WIDTH - x;
    const { left } = this.text.place({ x, width });
    this.pdf
      .moveTo(left, this.y)
      .lineTo(left + width, this.y)
      .lineWidth(0.5)
      .stroke('#dcd7d0');
  }
}

const describeParty = ({ name, details }: Party) => [
  styled(name, NAME),
  ...details.map(line => styled(line)),
];

/** The number and the item are aligned to the start of the line, and all figures to its end. */
function positionColumns(columns: readonly TableColumn[]): Column[] {
  const remainingWidth = columns.reduce((rest, { width = 0 }) => rest - width, WIDTH);
  let end = MARGIN;
  return columns.map(({ width = remainingWidth }, index) => {
    end += width;
    return {
      x: end - width + CELL_PADDING,
      width: width - 2 * CELL_PADDING,
      ...(index > 1 && { align: 'end' }),
    };
  });
}
