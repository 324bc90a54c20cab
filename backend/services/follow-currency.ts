import { setCurrency } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import type { DocumentStore } from '#backend/engine/store/store';
import { logger } from '#backend/lib/logger';

/** Rounds amounts to the shop's currency, also after its owner has changed it. */
export async function followCurrency(store: DocumentStore): Promise<void> {
  const update = async () => setCurrency((await readSettings(store, 'settings/environment')).currencyCode);
  const updateLater = () =>
    void update().catch((error: unknown) => logger.error('Reading the currency failed:', error));
  store.events.on('committed', documents => {
    if (documents.some(({ collection, id }) => collection === 'settings' && id === 'environment'))
      updateLater();
  });
  store.events.on('missed', updateLater);
  await update();
}
