import type { AnyPath } from '#domain/cloud/document-types';
import { isIndian } from '#domain/config/country';
import type { EnvironmentConfig } from '#domain/config/environment';
import type { StateCode } from '#domain/region/state-code';
import { withDefaults } from '#domain/settings/read-settings';
import type { DocumentStore } from '#backend/engine/store/store';
import { SEED_ACTOR } from '../audit/audit.triggers.ts';
import { buildLanguageCatalog } from './language-catalog.ts';
import { states } from './states.ts';

const noStates: StateCode[] = [];

/** What a shop in this environment starts with, until its owner edits it. */
export function countryDefaults(environment: Partial<EnvironmentConfig> | undefined) {
  const { currencyCode, DEFAULT_APP_LANG } = withDefaults('settings/environment', environment);
  return { states: isIndian(currencyCode) ? states : noStates, language: DEFAULT_APP_LANG || 'en' };
}

/**
 * Gives a new shop the documents that no screen creates: the states for addresses, and the languages to choose from.
 * Runs until the shop has a list of states, and never overwrites a value.
 */
export const seedNewShop = (store: DocumentStore): Promise<void> =>
  store.transaction(async tx => {
    // eslint-disable-next-line no-restricted-syntax -- looks whether it exists
    if (await tx.read('settings/states')) return;
    tx.actor = SEED_ACTOR;
    // eslint-disable-next-line no-restricted-syntax -- `countryDefaults` adds the defaults
    const country = countryDefaults(await tx.read('settings/environment'));
    const documents = {
      'settings/states': { codes: country.states },
      ...buildLanguageCatalog(tx.now, [country.language]),
    };
    await tx.prefetch(Object.keys(documents));
    for (const [path, data] of Object.entries(documents))
      if (!(await tx.read(path))) await tx.set(path as AnyPath, data);
  });
