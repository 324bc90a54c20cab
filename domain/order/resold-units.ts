import { piecesPerPack } from '../pricing/pack.ts';
import type { OrderLine } from './order-line.ts';
import { voidedStatuses } from './order-status.ts';
import type { Order } from './order.ts';
import { missingUnits } from './returned-items.ts';

/**
 * How many units or packs of each line a reseller can have sold on: what the shop has supplied and not taken back. A pack of
 * which staff supply only some pieces counts in part.
 */
export function resoldUnits(order: Order): number[] {
  const { status, products } = order;
  if (voidedStatuses.includes(status)) return products.map(() => 0);
  const missing = missingUnits(order);
  return products.map((line, index) => Math.max(0, line.quantity - missing[index]!) * suppliedShare(line));
}

const suppliedShare = ({ pack, totalPieces, quantity }: OrderLine): number =>
  pack && totalPieces ? totalPieces / (piecesPerPack(pack.weight) * quantity) : 1;
