import { z } from 'zod';

/**
 * An array schema for untrusted input that checks the length first. `z.array().max()` would validate millions of
 * items before it rejects an oversized array.
 */
export const boundedArray = <Item extends z.ZodType>(item: Item, maxLength: number) =>
  z
    .custom<z.input<Item>[]>(
      value => Array.isArray(value) && value.length <= maxLength,
      `Expected an array of at most ${maxLength} items`,
    )
    .pipe(z.array(item));
