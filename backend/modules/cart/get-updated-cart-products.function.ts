import { z } from 'zod';
import { allowAnyone, callable } from '../callable.ts';

/** The app calls this at startup with an empty argument and ignores the result. */
export const getUpdatedCartProducts = callable({
  name: 'cart-getUpdatedCartProducts',
  allow: allowAnyone,
  input: z.unknown(),
  run: async () => ({}),
});
