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
