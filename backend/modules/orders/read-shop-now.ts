import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { Order } from '#domain/order/order';
import type { ShopNow } from '#domain/order/order-obstacles';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';

/** Reads what decides whether the order can go on by itself. */
export async function readShopNow({ scheduledDate }: Order, tx: Transaction): Promise<ShopNow> {
  const { timeZone } = await readSettings(tx, 'settings/environment');
  const day = scheduledDate && slotsDocumentId(new Date(scheduledDate), timeZone);
  const daySlots = day ? await tx.read(`features/delivery/manageSlots/${day}`) : undefined;
  return { now: tx.now, timeZone, daySlots };
}
