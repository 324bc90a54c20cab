import { toShopTime } from '#domain/time/shop-clock';
import type { BackendContext } from '#backend/context';
import { logger } from '#backend/lib/logger';
import { minutes } from '#backend/lib/rate-limiter';
import { deleteUnusedProductImages } from '#backend/modules/catalog/delete-unused-images';
import { deleteExpiredSessions } from '#backend/services/auth/sessions';

/** The hour after three in the shop's time zone, when hardly anybody orders. */
const NIGHT_HOUR = '03';

/** Runs the nightly tasks as long as the server runs. Returns the function that stops the schedule. */
export function scheduleNightlyTasks(backend: BackendContext): () => void {
  const runAtNight = async () => {
    const { timeZone } = await backend.environment();
    const { day, time } = toShopTime(new Date(), timeZone);
    if (time.startsWith(NIGHT_HOUR)) await runNightlyTasks(backend, day.endsWith('-01'));
  };
  const timer = setInterval(() => {
    runAtNight().catch(error => logger.error('The nightly tasks failed:', error));
  }, minutes(60));
  return () => clearInterval(timer);
}

async function runNightlyTasks(backend: BackendContext, isFirstOfMonth: boolean): Promise<void> {
  backend.store.events.emit('night', { isFirstOfMonth });
  await deleteExpiredSessions(backend.store);
  // Reads every record of the shop.
  if (isFirstOfMonth) await deleteUnusedProductImages(backend);
}
