import type { AnyPath } from '#domain/cloud/document-types';
import type { DocumentStore } from '#backend/engine/store/store';
import { SEED_ACTOR } from '../audit/audit.triggers.ts';
import { buildLanguageCatalog } from './language-catalog.ts';
import { states } from './states.ts';

/**
 * Gives a new shop the documents that no screen creates: the states for addresses, and the languages to choose from.
 * Runs until the shop has a list of states, and never overwrites a value.
 */
export const seedNewShop = (store: DocumentStore): Promise<void> =>
  store.transaction(async tx => {
    // eslint-disable-next-line no-restricted-syntax -- looks whether it exists
    if (await tx.read('settings/states')) return;
    tx.actor = SEED_ACTOR;
    // Without this flag, the switch on the regions screen would have no effect.
    // eslint-disable-next-line no-restricted-syntax -- a default must not count as saved
    const environment = await tx.read('settings/environment');
    if (environment?.multiRegion === undefined) await tx.merge('settings/environment', { multiRegion: true });
    const documents = { 'settings/states': { codes: states }, ...buildLanguageCatalog(tx.now, ['en']) };
    await tx.prefetch(Object.keys(documents));
    for (const [path, data] of Object.entries(documents))
      if (!(await tx.read(path))) await tx.set(path as AnyPath, data);
  });
