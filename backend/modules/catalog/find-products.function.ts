import { searchAudience } from './search-audience.ts';
import type { ProductSearchResult } from '#domain/search/product-search';
import { ApiError } from '#domain/cloud/api-error';
import { number, record, text, texts } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';
import type { SearchKeyClaims } from './search-key.route.ts';

/** The key decides what is found, and as its holder's record is now: a role that somebody has lost counts no more. */
export const findProducts = callable(
  'search-findProducts',
  allowAnyone,
  async (argument, { backend: { search, callers, tokens } }): Promise<ProductSearchResult> => {
    const asked = record(argument);
    const key = tokens.verify<SearchKeyClaims>('search', text(asked['key'], 1000));
    const holder = key && (await callers.read(key.uid));
    if (!holder) throw new ApiError('denied', 'This search key does not count any more');

    const page = number(asked['page']);
    if (!Number.isInteger(page) || page < 0 || page > 10_000)
      throw new ApiError('invalid', 'There is no such page');
    const like = asked['like'] === undefined ? undefined : record(asked['like']);
    return search.find(
      {
        page,
        text: text(asked['text'] ?? ''),
        filter: text(asked['filter'] ?? '', 20_000),
        ...(like && { like: { text: text(like['text'], 5000), categories: texts(like['categories']) } }),
      },
      searchAudience(holder),
    );
  },
);
