import { join } from 'node:path';
import type { Hono } from 'hono';
import type { Provider } from '#domain/cloud/protocol';
import type { ConnectedServices } from '#domain/config/connected-services';
import type { EnvironmentConfig } from '#domain/config/environment';
import { readSettings } from '#domain/settings/read-settings';
import { CallerResolver } from '#backend/services/auth/caller-resolver';
import type { DocumentStore } from '#backend/engine/store/store';
import { followCurrency } from '#backend/services/follow-currency';
import { FileStorage } from '#backend/services/storage/file-storage';
import { AuthService } from '#backend/services/auth/auth-service';
import { OtpService } from '#backend/services/auth/otp-service';
import { loadTokenSigner, type TokenSigner } from '#backend/services/auth/tokens';
import { SmsService } from '#backend/integrations/sms/sms-service';
import { createIntegrations } from './create-integrations.ts';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { PaymentGateways } from '#backend/integrations/payments/payment-gateways';
import type { PaymentSandbox } from '#backend/integrations/payments/sandbox/payment-sandbox';
import { FolderStore } from '#backend/integrations/object-store/folder-store';
import { S3Store } from '#backend/integrations/object-store/s3-store';
import { MapsQuota } from '#backend/services/maps-quota';
import { PushService } from '#backend/integrations/push/push-service';
import { Search } from '#backend/services/search/search';
import type { HttpEnv } from '#backend/http/request';
import { minutes } from '#backend/lib/rate-limiter';
import { SteadyClock } from '#backend/lib/steady-clock';
import type { Config } from './config.ts';

/** The services available to functions, jobs and routes. */
export interface BackendContext {
  store: DocumentStore;
  clock: SteadyClock;
  callers: CallerResolver;
  files: FileStorage;
  auth: AuthService;
  tokens: TokenSigner;
  push: PushService;
  maps: MapsProvider;
  mapsQuota: MapsQuota;
  gateways: PaymentGateways;
  /** The fake behind the gateways, in sandbox mode only. Tests use it to act as the payer. */
  paymentSandbox?: PaymentSandbox;
  search: Search;
  /** The public base URL, for links in outgoing messages. */
  publicUrl: string;
  /** True when no SMS gateway is configured: there are no real users, and messages go to the local outbox. */
  isSandbox: boolean;
  connectedServices: ConnectedServices;
  /** True in sandbox mode unless a real push service is configured. */
  pushesToOutbox: boolean;
  /** Returns the built-in environment merged with the overrides in `settings/environment`. */
  environment(): Promise<EnvironmentConfig>;
  sandboxRoutes: readonly Hono<HttpEnv>[];
}

export const appFolder = join(import.meta.dirname, '../dist/app');

export async function createContext(config: Config, store: DocumentStore): Promise<BackendContext> {
  const { integrations, dataDir, port, publicUrl } = config;
  const isSandbox = !integrations.sms;
  await followCurrency(store);
  const callers = new CallerResolver(store);
  const tokens = await loadTokenSigner(store, isSandbox);
  const clients = createIntegrations(integrations, store, tokens, appFolder);
  const objects = integrations.s3 ? new S3Store(integrations.s3) : new FolderStore(join(dataDir, 'files'));

  const environment = () => readSettings(store, 'settings/environment');
  // In sandbox mode one tester signs in repeatedly as many users.
  const maxCodesPerHour = isSandbox ? Infinity : (config.maxCodesPerHour ?? 500);
  const storeName = async () => (await environment()).storeName;
  const allowedCountryCodes = async () => config.countryCodes ?? [(await environment()).defaultCountryCode];
  const otp = new OtpService({
    store,
    messages: new SmsService(store, clients.sendSms),
    tokens,
    storeName,
    allowedCountryCodes,
    maxCodesPerHour,
  });

  return {
    store,
    // A tester sets the clock forward to see what happens on a later day.
    clock: new SteadyClock(isSandbox ? 0 : minutes(1)),
    callers,
    files: new FileStorage(objects, publicUrl),
    auth: new AuthService({ store, callers, tokens, otp, providers: clients.providers }),
    tokens,
    push: new PushService(store, clients.sendPush),
    maps: clients.maps,
    mapsQuota: new MapsQuota(
      store,
      integrations.geocoder ? (config.maxMapsRequestsPerHour ?? 3000) : Infinity,
    ),
    gateways: new PaymentGateways({ store, environment, appFolder, sandbox: clients.paymentSandbox }),
    paymentSandbox: clients.paymentSandbox,
    search: new Search(store),
    publicUrl: publicUrl ?? `http://localhost:${port}`,
    isSandbox,
    connectedServices: {
      hasGeocoder: isSandbox || !!integrations.geocoder,
      hasBuiltInMap: isSandbox && !integrations.geocoder,
      signInProviders: Object.keys(clients.providers) as Provider[],
      hasFakeProviders: isSandbox,
    },
    pushesToOutbox: isSandbox && !integrations.push,
    environment,
    sandboxRoutes: clients.routes,
  };
}
