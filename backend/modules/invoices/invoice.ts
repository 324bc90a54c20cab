import type { InvoiceLanguage } from './invoice-labels.ts';

/** The content of an invoice or credit note. It is plain data, because a worker thread renders it. */
export interface Invoice extends InvoiceLanguage {
  title: string;
  /** Label and value, such as the number and the date. */
  references: readonly (readonly [label: string, value: string])[];
  seller: Party;
  recipients: readonly (Party & { heading: string })[];
  currencyCode: string;
  /** The tax of each line is split evenly between these: CGST and SGST, or a single tax. Empty: nothing is taxed. */
  taxNames: readonly string[];
  lines: readonly InvoiceLine[];
  /** The rows below the lines. */
  summary: readonly SummaryRow[];
  /** PNG images. */
  logo?: Uint8Array;
  signature?: Uint8Array;
}

export interface Party {
  name: string;
  /** Address, phone and tax numbers, one per line. */
  details: readonly string[];
}

/** `taxable` plus all `taxes` is `total`. */
export interface InvoiceLine {
  name: string;
  details: string;
  /** Missing for a charge. */
  quantity?: number;
  unitPrice?: number;
  discount: number;
  taxable: number;
  /** Percent, for all taxes together. */
  taxRate: number;
  /** One amount per entry of `taxNames`. */
  taxes: readonly number[];
  total: number;
}

export interface SummaryRow {
  label: string;
  amount: number;
  isTotal?: boolean;
}
