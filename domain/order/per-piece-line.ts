import type { CartItem } from '../cart/cart-item.ts';
import { piecesPerPack } from '../pricing/pack.ts';

/**
 * Converts a line to the format stored in orders. Packs of "pieces" are counted per piece there, because the shop
 * can ship part of a pack; `price` becomes the total for all pieces.
 */
export function toPerPieceLine<Line extends CartItem & { totalPieces?: number }>(line: Line): Line {
  const { pack, quantity } = line;
  if (pack?.variantType !== 'pieces') return line;
  const pieces = piecesPerPack(pack.weight);
  const perPcPrice = pack.price / pieces;
  const totalPieces = line.totalPieces ?? pieces * quantity;
  return { ...line, pack: { ...pack, perPcPrice }, totalPieces, price: totalPieces * perPcPrice };
}
