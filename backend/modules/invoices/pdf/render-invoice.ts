import { buffer } from 'node:stream/consumers';
import PDFDocument from 'pdfkit';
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
  private readonly currency: Intl.NumberFormat;
  /** The top of the free space on the current page. */
  private y = MARGIN;

  constructor(pdf: PDFKit.PDFDocument, invoice: Invoice) {
    this.pdf = pdf;
    this.invoice = invoice;
    this.text = new Typesetter(pdf);
    const currency = invoice.currencyCode;
    this.currency = new Intl.NumberFormat(currency === 'INR' ? 'en-IN' : 'en', {
      style: 'currency',
      currency,
    });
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
    if (logo) this.pdf.image(Buffer.from(logo), MARGIN, MARGIN, { fit: [120, 44] });
    const heading = [
      styled(title, TITLE),
      ...references.map(([label, value]) => styled(`${label}: ${value}`)),
    ];
    this.y = Math.max(
      this.text.draw(describeParty(seller), leftHalf, MARGIN + (logo ? 50 : 6)),
      this.text.draw(heading, { ...rightHalf, align: 'right' }, MARGIN),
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
    const { taxNames, lines } = this.invoice;
    const money = (amount?: number) => [styled(amount === undefined ? '' : this.currency.format(amount))];
    // Amount columns grow with their longest value, so that no amount is wrapped.
    const amountColumn = (
      heading: string,
      amountOf: (line: InvoiceLine) => number | undefined,
    ): TableColumn => {
      const lengths = lines.map(line => money(amountOf(line))[0]!.text.length);
      const width = Math.max(heading.length, ...lengths) * 5 + 2 * CELL_PADDING;
      return { heading, width, cell: line => money(amountOf(line)) };
    };
    const taxColumn = (name: string, index: number): TableColumn => {
      const column = amountColumn(name, ({ taxes }) => taxes[index]);
      const rate = ({ taxRate }: InvoiceLine) => styled(`${taxRate / taxNames.length}%`, NOTE);
      return { ...column, cell: (line, row) => [...column.cell(line, row), rate(line)] };
    };
    const hasDiscounts = lines.some(({ discount }) => discount);
    return [
      { heading: '#', width: 24, cell: (_, index) => [styled(`${index + 1}`, { ...BODY, color: GRAY })] },
      { heading: 'Item', cell: ({ name, details }) => [styled(name), styled(details, NOTE)] },
      { heading: 'Qty', width: 38, cell: ({ quantity }) => [styled(`${quantity ?? ''}`)] },
      amountColumn('Price', ({ unitPrice }) => unitPrice),
      ...(hasDiscounts ? [amountColumn('Discount', ({ discount }) => discount || undefined)] : []),
      ...(taxNames.length ? [amountColumn('Taxable', ({ taxable }) => taxable)] : []),
      ...taxNames.map(taxColumn),
      amountColumn('Total', ({ total }) => total),
    ];
  }

  /** Rows are never split, and every page repeats the headings. */
  private drawTable(): void {
    const columns = this.tableColumns();
    const positions = positionColumns(columns);
    const headings = columns.map(({ heading }) => [styled(heading, { ...NOTE, isBold: true })]);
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
    const { summary, signature, seller } = this.invoice;
    const labels = { x: rightHalf.x, width: rightHalf.width - CELL_PADDING };
    const amounts: Column = { ...labels, align: 'right' };
    const signer = [styled(`For ${seller.name}`, STRONG)];
    this.breakPageFor(summary.length * 15 + this.text.heightOf(signer, amounts) + 100);
    this.y += 8;
    for (const { label, amount, isTotal } of summary) {
      const style = isTotal ? NAME : BODY;
      if (isTotal) this.drawRule(rightHalf.x);
      const top = this.y + (isTotal ? 4 : 0);
      this.text.draw([styled(label, style)], labels, top);
      this.y = this.text.draw([styled(this.currency.format(amount), style)], amounts, top) + 2.5;
    }
    this.y = this.text.draw(signer, amounts, this.y + 18);
    const signatureLeft = amounts.x + amounts.width - 120;
    if (signature)
      this.pdf.image(Buffer.from(signature), signatureLeft, this.y + 2, { fit: [120, 40], align: 'right' });
    this.text.draw([styled('Authorized signatory', NOTE)], amounts, this.y + 44);
  }

  private drawPageNumbers(): void {
    const { count } = this.pdf.bufferedPageRange();
    for (let page = 0; page < count; page++) {
      this.pdf.switchToPage(page);
      this.text.draw([styled(this.pdf.info.Title ?? '', NOTE)], leftHalf, BOTTOM + 16);
      this.text.draw(
        [styled(`Page ${page + 1} of ${count}`, NOTE)],
        { ...rightHalf, align: 'right' },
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

  private drawRule(left = MARGIN): void {
    this.pdf
      .moveTo(left, this.y)
      .lineTo(MARGIN + WIDTH, this.y)
      .lineWidth(0.5)
      .stroke('#dcd7d0');
  }
}

const describeParty = ({ name, details }: Party) => [
  styled(name, NAME),
  ...details.map(line => styled(line)),
];

/** The number and the item are aligned left, and all figures right. */
function positionColumns(columns: readonly TableColumn[]): Column[] {
  const remainingWidth = columns.reduce((rest, { width = 0 }) => rest - width, WIDTH);
  let right = MARGIN;
  return columns.map(({ width = remainingWidth }, index) => {
    right += width;
    return {
      x: right - width + CELL_PADDING,
      width: width - 2 * CELL_PADDING,
      ...(index > 1 && { align: 'right' }),
    };
  });
}
