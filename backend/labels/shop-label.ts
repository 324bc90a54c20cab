import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Language } from '#domain/language/language';
import type { Transaction } from '../documents/transaction.ts';

type Labels = Record<string, Record<string, string>>;

const files = join(import.meta.dirname, '../../src/assets/i18n');
const read = new Map<string, Promise<Labels>>();

/** One of the app's texts in the shop's own language, for what the backend itself writes to people. */
export async function shopLabel(section: string, name: string, tx: Transaction): Promise<string> {
  const [language] = await tx.list<Language>('languages', { where: [['isDefault', '==', true]], limit: 1 });
  const labels = await labelsIn(language?.code ?? 'en').catch(() => labelsIn('en'));
  return labels[section]![name]!;
}

function labelsIn(code: string): Promise<Labels> {
  const labels = read.get(code) ?? readFile(join(files, `${code}.json`), 'utf8').then(JSON.parse);
  read.set(code, labels);
  return labels;
}
