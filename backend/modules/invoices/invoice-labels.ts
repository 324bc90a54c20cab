import type { DocumentStore } from '#backend/engine/store/store';
import { findOfferedLanguage, loadSection, type Labels } from '#backend/services/translate';

export interface InvoiceLanguage {
  language: string;
  labels: Labels['INVOICE'];
}

/** Returns the shop's default language, because a tax document is the shop's and the same for every reader. */
export async function loadInvoiceLanguage(store: DocumentStore): Promise<InvoiceLanguage> {
  const language = (await findOfferedLanguage(store)) ?? 'en';
  return { language, labels: await loadSection('INVOICE', language) };
}

/** Fills in a label's placeholders. The values are isolated, so that a Latin name does not reorder an Arabic label. */
export const fillLabel = (label: string, values: Record<string, string | number>): string =>
  label.replaceAll(/{{(\w+)}}/g, (_, name: string) => `\u2068${values[name]}\u2069`);
