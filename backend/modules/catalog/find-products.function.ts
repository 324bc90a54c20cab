import { z } from 'zod';
import { searchAudience } from './search-audience.ts';
import type { ProductSearchResult } from '#domain/search/product-search';
import { ApiError } from '#domain/cloud/api-error';
import { boundedArray } from '#backend/lib/bounded-array';
import { textSchema } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';
import type { SearchKeyClaims } from './search-key.route.ts';

/** Searches products as the search key's user. The role is read on each call, so revoking it applies at once. */
export const findProducts = callable({
  name: 'search-findProducts',
  allow: allowAnyone,
  input: z.object({
    key: z.string().max(1000),
    page: z.int().min(0).max(10_000),
    text: textSchema.optional(),
    filter: z.string().max(20_000).optional(),
    like: z.object({ text: z.string().max(5000), categories: boundedArray(textSchema, 100) }).optional(),
    sorting: z
      .union([
        z.tuple([z.literal('discountedPrice'), z.enum(['asc', 'desc'])]),
        z.tuple([z.literal('discount'), z.literal('desc')]),
        z.tuple([z.literal('nameToSearch'), z.literal('asc')]),
      ])
      .optional(),
  }),
  run: async (
    { key, ...request },
    { backend: { search, callers, tokens } },
  ): Promise<ProductSearchResult> => {
    const claims = tokens.verify<SearchKeyClaims>('search', key);
    const keyOwner = claims && (await callers.read(claims.uid));
    if (!keyOwner) throw new ApiError('denied', 'The search key is invalid or expired');

    return search.find(request, searchAudience(keyOwner));
  },
});
