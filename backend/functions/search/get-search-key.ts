import { addresses } from '#domain/cloud/protocol';
import type { Backend } from '../../backend.ts';
import type { Caller } from '../../documents/caller.ts';
import { callerFrom } from '../../identity/caller-from.ts';
import { json, type Route } from '../../web/route.ts';
import type { Tokens } from '../../identity/tokens.ts';

/** What the holder of a search key finds; the app keeps a key for a day, so it must outlive that. */
export interface SearchRights {
  uid: string;
  sees: 'offered' | 'offered and own' | 'everything';
}

const twoDays = 48 * 60 * 60_000;

const rightsOf = ({ uid, role, grants }: Caller): SearchRights => {
  const works = ['admin-products', 'dashboard', 'admin-categories'].some(page => grants.includes(page));
  if (role === 'admin' || (role === 'manager' && works)) return { uid, sees: 'everything' };
  return { uid, sees: role === 'vendor' ? 'offered and own' : 'offered' };
};

/** Undefined when the key is not ours or too old. */
export const readSearchKey = (key: string, tokens: Tokens) => tokens.read<SearchRights>('search', key);

/** The one function that the app asks for over plain HTTPS; guests get a key too. */
export const getSearchKey = (backend: Backend): Route => ({
  method: 'GET',
  path: addresses.searchKey,
  answer: async ({ headers }) => {
    const caller = await callerFrom(headers.authorization, backend);
    return json({ key: backend.tokens.issue('search', rightsOf(caller), twoDays) });
  },
});
