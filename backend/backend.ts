import { join } from 'node:path';
import { builtInEnvironment, withShopsSettings, type EnvironmentConfig } from '#domain/config/environment';
import { Callers } from './documents/callers.ts';
import type { Store } from './documents/store.ts';
import { Files } from './files/files.ts';
import { Identity } from './identity/identity.ts';
import { OneTimeCodes } from './identity/one-time-codes.ts';
import { openTokens, type Tokens } from './identity/tokens.ts';
import { Messages } from './messages/messages.ts';
import { outsideServices } from './outside-services.ts';
import type { Places } from './places/places.ts';
import { Push } from './push/push.ts';
import { Search } from './search/search.ts';
import type { Settings } from './settings.ts';
import type { Route } from './web/route.ts';

/** All that functions, jobs and the server work with. */
export interface Backend {
  store: Store;
  callers: Callers;
  files: Files;
  identity: Identity;
  tokens: Tokens;
  messages: Messages;
  push: Push;
  places: Places;
  search: Search;
  /** Where people reach the shop, for links that leave it. */
  address: string;
  /** Nobody is served yet but whoever tries out the shop: text messages stay on this machine. */
  isTrial: boolean;
  /** How the shop behaves, its own settings included. */
  environment(): Promise<EnvironmentConfig>;
  standInRoutes: readonly Route[];
}

export const appFolder = join(import.meta.dirname, '../dist/app');

export async function openBackend(settings: Settings, store: Store): Promise<Backend> {
  const { accounts, dataDir, port, publicUrl } = settings;
  const isTrial = !accounts.texts;
  const callers = new Callers(store);
  const tokens = await openTokens(store);
  const outside = outsideServices(accounts, tokens, appFolder);
  const messages = new Messages(store, outside.sendText);

  const environment = async () =>
    withShopsSettings(
      builtInEnvironment,
      (await store.read<EnvironmentConfig>('settings/environment')) ?? {},
    );
  // Whoever tries out the shop signs in as everybody, again and again.
  const limits = isTrial ? { toNumber: 1000, fromAddress: 1000 } : { toNumber: 5, fromAddress: 60 };
  const storeName = async () => (await environment()).storeName;
  const codes = new OneTimeCodes({ store, messages, storeName, limits });

  return {
    store,
    callers,
    files: new Files(join(dataDir, 'files'), publicUrl),
    identity: new Identity({ store, callers, tokens, codes, providers: outside.providers }),
    tokens,
    messages,
    push: new Push(store, outside.deliver),
    places: outside.places,
    search: new Search(store),
    address: publicUrl ?? `http://localhost:${port}`,
    isTrial,
    environment,
    standInRoutes: outside.routes,
  };
}
