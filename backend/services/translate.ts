import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { oldestFirst } from '#domain/cloud/query';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

type Labels = Record<string, Record<string, string>>;

const i18nFolder = join(import.meta.dirname, '../../src/assets/i18n');
const labelCache = new Map<string, Promise<Labels>>();

/**
 * Returns one of the app's labels, for messages that the server writes to users. Uses the language requested by the
 * client if there is one, otherwise the shop's default language.
 */
export async function translate(
  section: string,
  name: string,
  store: Pick<DocumentStore | Transaction, 'list'>,
  requestedLanguage?: unknown,
): Promise<string> {
  const language =
    typeof requestedLanguage === 'string' && /^[a-z]{2}$/.test(requestedLanguage)
      ? requestedLanguage
      : await findDefaultLanguage(store);
  const labels = await loadLabels(language ?? 'en').catch(() => loadLabels('en'));
  return labels[section]![name]!;
}

/** A language that the shop no longer offers keeps its default mark. */
export async function findDefaultLanguage(
  store: Pick<DocumentStore | Transaction, 'list'>,
): Promise<string | undefined> {
  const offered = await store.list('languages', {
    where: [['isAdded', '==', true]],
    ...oldestFirst('sortedAt'),
  });
  return (offered.find(({ isDefault }) => isDefault) ?? offered[0])?.code;
}

function loadLabels(code: string): Promise<Labels> {
  const labels =
    labelCache.get(code) ??
    readFile(join(i18nFolder, `${code}.json`), 'utf8').then(json => JSON.parse(json) as Labels);
  labelCache.set(code, labels);
  return labels;
}
