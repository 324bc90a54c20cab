import type { CartItem } from '../cart/cart-item.ts';
import { piecesIn } from '../pricing/pack.ts';

/**
 * The line as an order keeps it. "Pieces" are counted one by one there, since the shop can send fewer than a pack
 * holds: the price is that of them all.
 */
export function inPieces<Line extends CartItem & { totalPieces?: number }>(line: Line): Line {
  const { pack, quantity } = line;
  if (pack?.variantType !== 'pieces') return line;
  const pieces = piecesIn(pack.weight);
  const perPcPrice = pack.price / pieces;
  const totalPieces = line.totalPieces ?? pieces * quantity;
  return { ...line, pack: { ...pack, perPcPrice }, totalPieces, price: totalPieces * perPcPrice };
}
