import { join } from 'node:path';
import { builtInEnvironment, mergeEnvironment, type EnvironmentConfig } from '#domain/config/environment';
import { CallerResolver } from '#backend/services/auth/caller-resolver';
import type { DocumentStore } from '#backend/engine/store/store';
import { FileStorage } from '#backend/services/storage/file-storage';
import { AuthService } from '#backend/services/auth/auth-service';
import { OtpService } from '#backend/services/auth/otp-service';
import { loadTokenSigner, type TokenSigner } from '#backend/services/auth/tokens';
import { SmsService } from '#backend/integrations/sms/sms-service';
import { createIntegrations } from './create-integrations.ts';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { PushService } from '#backend/integrations/push/push-service';
import { Search } from '#backend/services/search/search';
import type { Config } from './config.ts';
import type { Route } from '#backend/http/route';

/** All that functions, jobs and the server work with. */
export interface BackendContext {
  store: DocumentStore;
  callers: CallerResolver;
  files: FileStorage;
  identity: AuthService;
  tokens: TokenSigner;
  messages: SmsService;
  push: PushService;
  places: MapsProvider;
  search: Search;
  /** Where people reach the shop, for links that leave it. */
  publicUrl: string;
  /** Nobody is served yet but whoever tries out the shop: text messages stay on this machine. */
  isSandbox: boolean;
  /** How the shop behaves, its own settings included. */
  environment(): Promise<EnvironmentConfig>;
  sandboxRoutes: readonly Route[];
}

export const appFolder = join(import.meta.dirname, '../dist/app');

export async function createContext(settings: Config, store: DocumentStore): Promise<BackendContext> {
  const { accounts, dataDir, port, publicUrl } = settings;
  const isTrial = !accounts.texts;
  const callers = new CallerResolver(store);
  const tokens = await loadTokenSigner(store);
  const outside = createIntegrations(accounts, tokens, appFolder);
  const messages = new SmsService(store, outside.sendText);

  const environment = async () =>
    mergeEnvironment(builtInEnvironment, (await store.read<EnvironmentConfig>('settings/environment')) ?? {});
  // Whoever tries out the shop signs in as everybody, again and again.
  const limits = isTrial ? { toNumber: 1000, fromAddress: 1000 } : { toNumber: 5, fromAddress: 60 };
  const storeName = async () => (await environment()).storeName;
  const codes = new OtpService({ store, messages, storeName, limits });

  return {
    store,
    callers,
    files: new FileStorage(join(dataDir, 'files'), publicUrl),
    identity: new AuthService({ store, callers, tokens, codes, providers: outside.providers }),
    tokens,
    messages,
    push: new PushService(store, outside.deliver),
    places: outside.places,
    search: new Search(store),
    publicUrl: publicUrl ?? `http://localhost:${port}`,
    isSandbox: isTrial,
    environment,
    sandboxRoutes: outside.routes,
  };
}
