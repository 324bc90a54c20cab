import type { CartItem } from '#domain/cart/cart-item';
import { ApiError } from '#domain/cloud/api-error';
import { record } from '../../arguments.ts';

const mostLines = 200;
/** Of one thing. Larger ones are a joke, at which the shop's books would no longer add up. */
const mostUnits = 1_000_000;

/** The lines of a cart as a phone sends them: enough of them is right to look the products up. */
export function parseCartItems(value: unknown): CartItem[] {
  if (!Array.isArray(value) || value.length > mostLines)
    throw new ApiError('invalid', 'A list of products was expected');
  return value.map(item => {
    const line = record(item) as unknown as CartItem;
    const { productId, parentProductId = '', quantity, orderType } = line;
    const isKnown =
      orderType === 'membership' || (isId(productId) && (!parentProductId || isId(parentProductId)));
    if (!isKnown || !Number.isInteger(quantity) || quantity < 1 || quantity > mostUnits)
      throw new ApiError('invalid', 'This is not a line of a cart');
    return line;
  });
}

const isId = (value: unknown) => typeof value === 'string' && value !== '' && !value.includes('/');
