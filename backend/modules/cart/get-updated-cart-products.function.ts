import { allowAnyone, callable } from '../callable.ts';

/** Every app asks at its start, with nothing in hand, and needs no answer. */
export const getUpdatedCartProducts = callable('cart-getUpdatedCartProducts', allowAnyone, async () => ({}));
