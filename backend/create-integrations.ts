import type { Hono } from 'hono';
import type { Provider } from '#domain/cloud/protocol';
import { createAppleVerifier } from '#backend/services/auth/providers/apple';
import { createFacebookVerifier } from '#backend/services/auth/providers/facebook';
import { createGoogleVerifier } from '#backend/services/auth/providers/google';
import type { CredentialVerifier } from '#backend/services/auth/providers/provider';
import { accountChooserRoutes, createFakeVerifier } from '#backend/services/auth/providers/fake';
import type { TokenSigner } from '#backend/services/auth/tokens';
import { createSmsGateway } from '#backend/integrations/sms/gateway';
import type { SendSms } from '#backend/integrations/sms/sms-service';
import { createFakeSms } from '#backend/integrations/sms/fake';
import { Outbox } from '#backend/integrations/sandbox/outbox';
import { outboxRoutes } from '#backend/integrations/sandbox/outbox-page';
import { createGoogleMaps } from '#backend/integrations/maps/google-maps';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { noMaps } from '#backend/integrations/maps/no-maps';
import { createFakeMaps } from '#backend/integrations/maps/fake/fake-maps';
import { mapTileRoute } from '#backend/integrations/maps/fake/town-map';
import { PaymentSandbox } from '#backend/integrations/payments/sandbox/payment-sandbox';
import { paymentSandboxRoutes } from '#backend/integrations/payments/sandbox/routes';
import type { DocumentStore } from '#backend/engine/store/store';
import { createFcmSender, readFirebaseAccount } from '#backend/integrations/push/firebase';
import type { SendPush } from '#backend/integrations/push/push-service';
import { createFakePush } from '#backend/integrations/push/fake';
import type { IntegrationsConfig } from './config.ts';
import type { HttpEnv } from '#backend/http/request';

interface Integrations {
  sendSms: SendSms;
  sendPush: SendPush;
  maps: MapsProvider;
  paymentSandbox?: PaymentSandbox;
  providers: Partial<Record<Provider, CredentialVerifier>>;
  /** HTTP routes of the fakes. */
  routes: readonly Hono<HttpEnv>[];
}

/** Creates a real client for each configured service. In the sandbox, each of the others gets a fake. */
export function createIntegrations(
  config: IntegrationsConfig,
  store: DocumentStore,
  tokens: TokenSigner,
  appFolder: string,
): Integrations {
  const outbox = new Outbox();
  const fakeSms = createFakeSms(outbox);
  const fakePush = createFakePush(outbox);
  const fakeMaps = createFakeMaps();
  const sendPush = config.push ? createFcmSender(readFirebaseAccount(config.push)) : fakePush.sendPush;
  const realMaps = config.geocoder && createGoogleMaps(config.geocoder);
  const realProviders = {
    ...(config.google && { google: createGoogleVerifier(config.google) }),
    ...(config.apple && { apple: createAppleVerifier(config.apple) }),
    ...(config.facebook && { facebook: createFacebookVerifier(config.facebook) }),
  };
  if (config.sms)
    // Real users sign in here, so the fake sign-in (impersonation) and the outbox (others' messages) must be off.
    return {
      sendSms: createSmsGateway(config.sms),
      sendPush,
      maps: realMaps ?? noMaps,
      providers: realProviders,
      routes: [],
    };

  const fakeProviders = {
    google: createFakeVerifier('google', tokens),
    apple: createFakeVerifier('apple', tokens),
    facebook: createFakeVerifier('facebook', tokens),
  };
  const paymentSandbox = new PaymentSandbox(store, outbox, appFolder);
  const scenarios = [
    fakeSms.scenario,
    paymentSandbox.scenario,
    ...(config.push ? [] : [fakePush.scenario]),
    ...(config.geocoder ? [] : [fakeMaps.scenario]),
  ];
  return {
    sendSms: fakeSms.sendSms,
    sendPush,
    maps: realMaps ?? fakeMaps.maps,
    paymentSandbox,
    providers: { ...fakeProviders, ...realProviders },
    routes: [
      // The fake map's streets would not match real addresses.
      ...(realMaps ? [] : [mapTileRoute]),
      outboxRoutes(outbox, scenarios, appFolder),
      accountChooserRoutes(tokens, appFolder),
      paymentSandboxRoutes(paymentSandbox, appFolder),
    ],
  };
}
