import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { oldestFirst } from '#domain/cloud/query';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import type englishLabels from '../../src/assets/i18n/en.json';

export type Labels = typeof englishLabels;

const i18nFolder = join(import.meta.dirname, '../../src/assets/i18n');
const labelCache = new Map<string, Promise<Labels>>();

/**
 * Returns one of the app's labels. Uses the language requested by the client if there is one, otherwise the shop's
 * default language. For a text that one user reads, call `translateFor`.
 */
export async function translate(
  section: string,
  name: string,
  store: Pick<DocumentStore | Transaction, 'list'>,
  requestedLanguage?: string | null,
): Promise<string> {
  return findLabel(section, name, requestedLanguage ?? (await findOfferedLanguage(store)));
}

/** Returns a label for a text that this user reads, in the language of their app. */
export async function translateFor(
  uid: string,
  section: string,
  name: string,
  store: Pick<DocumentStore | Transaction, 'list' | 'read'>,
): Promise<string> {
  const user = await store.read(`users/${uid}`);
  return findLabel(section, name, await findOfferedLanguage(store, user?.language));
}

/**
 * Returns the preferred language if the shop offers it, otherwise the default one. A language that the shop no longer
 * offers keeps its default mark.
 */
export async function findOfferedLanguage(
  store: Pick<DocumentStore | Transaction, 'list'>,
  preferred?: string,
): Promise<string | undefined> {
  const offered = await store.list('languages', {
    where: [['isAdded', '==', true]],
    ...oldestFirst('sortedAt'),
  });
  const language =
    offered.find(({ code }) => code === preferred) ??
    offered.find(({ isDefault }) => isDefault) ??
    offered[0];
  return language?.code;
}

/** Fills in a label's placeholders. A right-to-left text isolates the values, so that a Latin name does not reorder it. */
export function fillLabel(label: string, values: Record<string, string | number>): string {
  const isRightToLeft = /\p{Script=Arabic}/u.test(label);
  return label.replaceAll(/{{(\w+)}}/g, (_, name: string) =>
    isRightToLeft ? `\u2068${values[name]}\u2069` : String(values[name]),
  );
}

async function findLabel(section: string, name: string, language = 'en'): Promise<string> {
  const labels: Record<string, string> = await loadSection(section as keyof Labels, language);
  return labels[name]!;
}

/** Returns a section of the app's labels, in English if there is no translation into the language. */
export async function loadSection<S extends keyof Labels>(section: S, language: string): Promise<Labels[S]> {
  const labels = await loadLabels(language).catch(() => loadLabels('en'));
  return labels[section];
}

/** A failure is not cached: without any labels, no order could be placed until the next start. */
function loadLabels(code: string): Promise<Labels> {
  const cached = labelCache.get(code);
  if (cached) return cached;
  const labels = readFile(join(i18nFolder, `${code}.json`), 'utf8').then(json => JSON.parse(json) as Labels);
  labelCache.set(code, labels);
  labels.catch(() => labelCache.delete(code));
  return labels;
}
