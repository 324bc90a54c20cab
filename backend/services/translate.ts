import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Language } from '#domain/language/language';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

type Labels = Record<string, Record<string, string>>;

const files = join(import.meta.dirname, '../../src/assets/i18n');
const read = new Map<string, Promise<Labels>>();

/**
 * One of the app's texts, for what the backend itself writes to people: in the language of a phone that says which it
 * speaks, else in the shop's own.
 */
export async function translate(
  section: string,
  name: string,
  from: Pick<DocumentStore | Transaction, 'list'>,
  asked?: unknown,
): Promise<string> {
  const [shops] = await from.list<Language>('languages', { where: [['isDefault', '==', true]], limit: 1 });
  const language = typeof asked === 'string' && /^[a-z]{2}$/.test(asked) ? asked : shops?.code;
  const labels = await labelsIn(language ?? 'en').catch(() => labelsIn('en'));
  return labels[section]![name]!;
}

function labelsIn(code: string): Promise<Labels> {
  const labels = read.get(code) ?? readFile(join(files, `${code}.json`), 'utf8').then(JSON.parse);
  read.set(code, labels);
  return labels;
}
