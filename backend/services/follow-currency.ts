import { setCurrency } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import type { DocumentStore } from '#backend/engine/store/store';
import { logger } from '#backend/lib/logger';

/** Rounds amounts to the shop's currency, also after its owner has changed it. */
export async function followCurrency(store: DocumentStore): Promise<void> {
  const update = () =>
    readSettings(store, 'settings/environment')
      .then(({ currencyCode }) => setCurrency(currencyCode))
      .catch((error: unknown) => logger.error('Reading the currency failed:', error));
  store.events.on('committed', documents => {
    if (documents.some(({ collection, id }) => collection === 'settings' && id === 'environment'))
      void update();
  });
  store.events.on('missed', () => void update());
  await update();
}
