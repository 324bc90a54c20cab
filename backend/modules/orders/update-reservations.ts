import { isDeepStrictEqual } from 'node:util';
import { builtInEnvironment } from '#domain/config/environment';
import type { Coupon } from '#domain/coupon/coupon';
import type { DayOfSlots } from '#domain/delivery/delivery-settings';
import { isSameSlot, slotsIdOf } from '#domain/delivery/delivery-slots';
import type { StockReservation } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import { canSupply } from '#domain/product/stock';
import type { Transaction } from '#backend/engine/store/transaction';
import type { Reservations } from './reservations.ts';
import { rejectOrder } from './checkout/reject-order.ts';

interface Change {
  orderId: string;
  userId: string;
  /** What the order was to hold before, and what it holds really. */
  before: Reservations;
  ledger: Reservations;
  after: Reservations;
  /** A new order gets all of it, or is refused. */
  isNew: boolean;
}

/** Takes and gives back what differs; answers what the order holds now. */
export async function updateReservations(
  { orderId, userId, before, ledger, after, isNew }: Change,
  tx: Transaction,
): Promise<Reservations> {
  if (ledger.coupon !== after.coupon) {
    await countUse(ledger.coupon, -1, tx);
    await countUse(after.coupon, 1, tx);
  }
  for (const offer of new Set([...ledger.freeProducts, ...after.freeProducts])) {
    const use = `settings/freeProductsLimit/limits/${offer}/usage/${orderId}`;
    if (!after.freeProducts.includes(offer)) await tx.delete(use);
    else if (!ledger.freeProducts.includes(offer)) await tx.set(use, { userId });
  }
  return {
    stock: await holdStock({ before: before.stock, ledger: ledger.stock, after: after.stock, isNew }, tx),
    coupon: after.coupon,
    freeProducts: after.freeProducts,
    slot: isDeepStrictEqual(before.slot, after.slot)
      ? ledger.slot
      : await moveSlot(ledger.slot, after.slot, tx),
  };
}

async function countUse(couponId: string, by: 1 | -1, tx: Transaction): Promise<void> {
  const path = `features/coupons/codes/${couponId}`;
  const coupon = couponId ? await tx.read<Coupon>(path) : undefined;
  if (coupon) await tx.update(path, { usage: Math.max(0, coupon.usage + by) });
}

/** A day whose slots the shop has not settled offers all of them, and a record of it would close them. */
async function moveSlot(
  from: Reservations['slot'],
  to: Reservations['slot'],
  tx: Transaction,
): Promise<Reservations['slot']> {
  const { timeZone = builtInEnvironment.timeZone } =
    (await tx.read<{ timeZone?: string }>('settings/environment')) ?? {};
  const count = async (slot: Reservations['slot'], by: 1 | -1): Promise<boolean> => {
    if (!slot) return false;
    const path = `features/delivery/manageSlots/${slotsIdOf(slot.date, timeZone)}`;
    const { slots = [] } = (await tx.read<DayOfSlots>(path)) ?? {};
    if (!slots.some(known => isSameSlot(known, slot))) return false;
    const counted = slots.map(known =>
      isSameSlot(known, slot) ? { ...known, orderCreated: Math.max(0, known.orderCreated + by) } : known,
    );
    await tx.update(path, { slots: counted });
    return true;
  };
  await count(from, -1);
  return (await count(to, 1)) ? to : null;
}

interface StockChange extends Pick<Change, 'isNew'> {
  before: readonly StockReservation[];
  ledger: readonly StockReservation[];
  after: readonly StockReservation[];
}

async function holdStock(
  { before, ledger, after, isNew }: StockChange,
  tx: Transaction,
): Promise<StockReservation[]> {
  const held: StockReservation[] = [];
  for (const { product, pack } of [...after, ...before.filter(one => !unitsIn(after, one))]) {
    const of = { product, pack };
    const wasWanted = unitsIn(before, of);
    const has = unitsIn(ledger, of);
    const wanted = unitsIn(after, of);
    // Of what is wanted no more, only what was really taken goes back.
    const units =
      wanted > wasWanted ? has + (await take(of, wanted - wasWanted, isNew, tx)) : Math.min(has, wanted);
    if (units < has) await move(of, has - units, tx);
    if (units) held.push({ ...of, units });
  }
  return held;
}

const unitsIn = (list: readonly StockReservation[], { product, pack }: Omit<StockReservation, 'units'>) =>
  list.find(one => one.product === product && one.pack === pack)?.units ?? 0;

/** Answers how many were there to take: uncounted goods are never fewer. */
async function take(
  of: Omit<StockReservation, 'units'>,
  units: number,
  isNew: boolean,
  tx: Transaction,
): Promise<number> {
  const product = await tx.read<Product>(of.product);
  const stock = product && getStock(product, of.pack);
  if (isNew && !canSupply(stock, product?.stopWhenNoQty, units)) rejectOrder('not-enough-left');
  const taken = stock ? Math.min(units, Number.parseInt(stock, 10)) : 0;
  if (taken) await move(of, -taken, tx);
  return taken;
}

export const getStock = (product: Product, pack: string): string | undefined =>
  pack ? product.priceList?.find(({ weight }) => weight === pack)?.totalQuantity : product.productQty;

async function move(
  { product: path, pack }: Omit<StockReservation, 'units'>,
  by: number,
  tx: Transaction,
): Promise<void> {
  const product = await tx.read<Product>(path);
  const stock = product && getStock(product, pack);
  if (!stock) return; // gone, or not counted any more
  const left = String(Number.parseInt(stock, 10) + by);
  const priceList = product.priceList?.map(entry =>
    entry.weight === pack ? { ...entry, totalQuantity: left } : entry,
  );
  await tx.update(path, pack ? { priceList } : { productQty: left });
}
