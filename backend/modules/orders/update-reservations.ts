import { isDeepStrictEqual } from 'node:util';
import { isSameSlot, slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { Order, StockReservation } from '#domain/order/order';
import { readNumber } from '#domain/pricing/read-number';
import { findPack } from '#domain/product/find-pack';
import type { Product } from '#domain/product/product';
import { canSupply, stockOf } from '#domain/product/stock';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { keptStock, requiredReservations, suppliedStock, type Reservations } from './reservations.ts';
import { rejectOrder } from './checkout/reject-order.ts';

interface ReservationChange {
  orderDocId: string;
  userId: string;
  /** `before` and `after` are what the order required and now requires; `ledger` is what is actually reserved. */
  before: Reservations;
  ledger: Reservations;
  after: Reservations;
  /** Rejects the change if there is not enough stock. Otherwise, what is left is reserved. */
  requiresStock: boolean;
  /** The units that stay in stock, because the order needs them once it is confirmed. */
  spared?: readonly StockReservation[];
}

/**
 * Reserves or releases stock, coupon use, free products and the delivery slot to match the order.
 * Returns what is now reserved. Throws if `requiresStock` is set and the stock is too low.
 */
export async function updateReservations(
  { orderDocId, userId, before, ledger, after, requiresStock, spared = [] }: ReservationChange,
  tx: Transaction,
): Promise<Reservations> {
  if (ledger.coupon !== after.coupon) {
    await adjustCouponUsage(ledger.coupon, -1, tx);
    await adjustCouponUsage(after.coupon, 1, tx);
  }
  for (const offerId of new Set([...ledger.freeProducts, ...after.freeProducts])) {
    const usagePath = `settings/freeProductsLimit/limits/${offerId}/usage/${orderDocId}` as const;
    if (!after.freeProducts.includes(offerId)) await tx.delete(usagePath);
    else if (!ledger.freeProducts.includes(offerId)) await tx.set(usagePath, { userId });
  }
  return {
    stock: await updateStockReservations(
      { before: before.stock, ledger: ledger.stock, after: after.stock, requiresStock, spared },
      tx,
    ),
    coupon: after.coupon,
    freeProducts: after.freeProducts,
    slot: isDeepStrictEqual(before.slot, after.slot)
      ? ledger.slot
      : await moveSlot(ledger.slot, after.slot, tx),
  };
}

/** An import can leave a text, to which the number would be appended, or no count at all. */
const adjustCount = (stored: number | undefined, delta: 1 | -1): number =>
  Math.max(0, (readNumber(stored) ?? 0) + delta);

async function adjustCouponUsage(couponId: string, delta: 1 | -1, tx: Transaction): Promise<void> {
  const path = `features/coupons/codes/${couponId}` as const;
  const coupon = couponId ? await tx.read(path) : undefined;
  if (coupon) await tx.update(path, { usage: adjustCount(coupon.usage, delta) });
}

/** Never creates a day's slot document: a day without one offers every slot, and creating it would close the others. */
async function moveSlot(
  from: Reservations['slot'],
  to: Reservations['slot'],
  tx: Transaction,
): Promise<Reservations['slot']> {
  const { timeZone } = await readSettings(tx, 'settings/environment');
  const adjustOrderCount = async (slot: Reservations['slot'], delta: 1 | -1): Promise<boolean> => {
    if (!slot) return false;
    const path = `features/delivery/manageSlots/${slotsDocumentId(slot.date, timeZone)}` as const;
    const { slots = [] } = (await tx.read(path)) ?? {};
    if (!slots.some(stored => isSameSlot(stored, slot))) return false;
    const updatedSlots = slots.map(stored =>
      isSameSlot(stored, slot)
        ? { ...stored, orderCreated: adjustCount(stored.orderCreated, delta) }
        : stored,
    );
    await tx.update(path, { slots: updatedSlots });
    return true;
  };
  await adjustOrderCount(from, -1);
  return (await adjustOrderCount(to, 1)) ? to : null;
}

/** Puts what has come back of an order into stock again. Returns what the order still keeps. */
export const restock = (before: Order, after: Order, tx: Transaction): Promise<StockReservation[]> =>
  updateStockReservations(
    {
      before: keptStock(before),
      ledger: before.ledger!.stock,
      after: keptStock(after),
      requiresStock: false,
      spared: [],
    },
    tx,
  );

interface StockChange extends Required<Pick<ReservationChange, 'requiresStock' | 'spared'>> {
  before: readonly StockReservation[];
  ledger: readonly StockReservation[];
  after: readonly StockReservation[];
}

async function updateStockReservations(
  { before, ledger, after, requiresStock, spared }: StockChange,
  tx: Transaction,
): Promise<StockReservation[]> {
  const reservations: StockReservation[] = [];
  for (const { product, pack } of [...after, ...before.filter(entry => !findUnits(after, entry))]) {
    const item = { product, pack };
    const previouslyRequired = findUnits(before, item);
    const reserved = findUnits(ledger, item);
    const required = findUnits(after, item);
    const added = required - previouslyRequired;
    const options = { requiresStock, spared: findUnits(spared, item) };
    // Release only units that were actually reserved.
    const units =
      added > 0 ? reserved + (await reserveStock(item, added, options, tx)) : Math.max(0, reserved + added);
    if (units < reserved) await adjustStock(item, reserved - units, tx);
    if (units) reservations.push({ ...item, units });
  }
  return reservations;
}

export const findUnits = (
  list: readonly StockReservation[],
  { product, pack }: Omit<StockReservation, 'units'>,
) => list.find(entry => entry.product === product && entry.pack === pack)?.units ?? 0;

/** Decrements the stock and returns the number of units reserved, which is 0 if stock is not tracked. */
async function reserveStock(
  item: Omit<StockReservation, 'units'>,
  units: number,
  { requiresStock, spared }: { requiresStock: boolean; spared: number },
  tx: Transaction,
): Promise<number> {
  const product = await tx.read(item.product);
  const stock = product && getStock(product, item.pack);
  if (requiresStock && !canSupply(stock, product?.stopWhenNoQty, units)) rejectOrder('not-enough-left');
  const reserved = stock ? Math.min(units, Math.max(0, Number.parseInt(stock, 10) - spared)) : 0;
  if (reserved) await adjustStock(item, -reserved, tx);
  return reserved;
}

/** The units that an order lacks when it is reported as paid after a failed payment has released its stock. */
export async function findSoldOut(
  order: Order,
  reserved: readonly StockReservation[],
  tx: Transaction,
): Promise<StockReservation[]> {
  const soldOut: StockReservation[] = [];
  for (const item of suppliedStock(order)) {
    const units = item.units - findUnits(reserved, item);
    const product = units > 0 ? await tx.read(item.product) : undefined;
    // Backorders and untracked stock are not reserved.
    if (product && !canSupply(getStock(product, item.pack), product.stopWhenNoQty, units))
      soldOut.push({ ...item, units });
  }
  return soldOut;
}

/**
 * What a pending order holds before the shop confirms it: all that it requires, except for what was sold to somebody else.
 * `products` are the lines as they are confirmed. If they need fewer pieces, the order first gives up what is not reserved.
 */
export function pendingReservations(order: Order, products: Order['products']): Reservations {
  const required = requiredReservations(order);
  const { soldOut = [], stock: reserved = [] } = order.ledger ?? {};
  const confirmed = { ...order, products };
  const stillRequired = requiredReservations(confirmed).stock;
  const supplied = suppliedStock(confirmed);
  const stock = required.stock.map(item => {
    const held = findUnits(reserved, item);
    // Staff can have marked some of it as unavailable since.
    const lacking = Math.max(0, findUnits(supplied, item) - held);
    const units = Math.min(item.units, findUnits(stillRequired, item));
    return { ...item, units: Math.max(held, units - Math.min(findUnits(soldOut, item), lacking)) };
  });
  return { ...required, stock };
}

/** Undefined for a pack that the product no longer has. */
export function getStock(product: Product, pack: string): string | undefined {
  const entry = pack ? findPack(product, pack) : undefined;
  return pack && !entry ? undefined : stockOf(product, entry);
}

async function adjustStock(
  { product: path, pack }: Omit<StockReservation, 'units'>,
  delta: number,
  tx: Transaction,
): Promise<void> {
  const product = await tx.read(path);
  const stock = product && getStock(product, pack);
  if (!stock) return; // the product was deleted, or its stock is no longer tracked
  const remaining = String(Number.parseInt(stock, 10) + delta);
  const adjusted = findPack(product, pack);
  const priceList = product.priceList?.map(entry =>
    entry === adjusted ? { ...entry, totalQuantity: remaining } : entry,
  );
  await tx.update(path, pack ? { priceList } : { productQty: remaining });
}
