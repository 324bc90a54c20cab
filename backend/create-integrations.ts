import type { Provider } from '#domain/cloud/protocol';
import { apple } from '#backend/services/auth/providers/apple';
import { facebook } from '#backend/services/auth/providers/facebook';
import { google } from '#backend/services/auth/providers/google';
import type { CredentialVerifier } from '#backend/services/auth/providers/provider';
import { accountChooser, fakeProvider } from '#backend/services/auth/providers/fake';
import type { TokenSigner } from '#backend/services/auth/tokens';
import { createSmsGateway } from '#backend/integrations/sms/gateway';
import type { SendSms } from '#backend/integrations/sms/sms-service';
import { createFakeSms } from '#backend/integrations/sms/fake';
import { Outbox } from '#backend/integrations/sandbox/outbox';
import { outboxRoutes } from '#backend/integrations/sandbox/outbox-page';
import { createGoogleMaps } from '#backend/integrations/maps/google-maps';
import type { MapsProvider } from '#backend/integrations/maps/maps';
import { createFakeMaps } from '#backend/integrations/maps/fake/fake-maps';
import { townMap } from '#backend/integrations/maps/fake/town-map';
import { createFcmSender, readFirebaseAccount } from '#backend/integrations/push/firebase';
import type { SendPush } from '#backend/integrations/push/push-service';
import { createFakePush } from '#backend/integrations/push/fake';
import type { IntegrationsConfig } from './config.ts';
import type { Route } from '#backend/http/route';

export interface Integrations {
  sendText: SendSms;
  deliver: SendPush;
  places: MapsProvider;
  providers: Partial<Record<Provider, CredentialVerifier>>;
  /** The stand-ins' own pages. */
  routes: readonly Route[];
}

/** The shop's accounts, and a stand-in for each that it does not have. */
export function createIntegrations(
  accounts: IntegrationsConfig,
  tokens: TokenSigner,
  appFolder: string,
): Integrations {
  const outbox = new Outbox();
  const texts = createFakeSms(outbox);
  const push = createFakePush(outbox);
  const town = createFakeMaps();
  const deliver = accounts.push ? createFcmSender(readFirebaseAccount(accounts.push)) : push.deliver;
  const places = accounts.geocoder ? createGoogleMaps(accounts.geocoder) : town.places;
  // Below real addresses its streets would be wrong.
  const maps = accounts.geocoder ? [] : [townMap];
  const real = {
    ...(accounts.google && { google: google(accounts.google) }),
    ...(accounts.apple && { apple: apple(accounts.apple) }),
    ...(accounts.facebook && { facebook: facebook(accounts.facebook) }),
  };
  if (accounts.texts)
    // Real people sign in here: nobody may choose who they are, nor read what was sent to others.
    return {
      sendText: createSmsGateway(accounts.texts),
      deliver,
      places,
      providers: real,
      routes: maps,
    };

  const standIns = {
    google: fakeProvider('google', tokens),
    apple: fakeProvider('apple', tokens),
    facebook: fakeProvider('facebook', tokens),
  };
  const rehearsals = [
    texts.rehearsal,
    ...(accounts.push ? [] : [push.rehearsal]),
    ...(accounts.geocoder ? [] : [town.rehearsal]),
  ];
  return {
    sendText: texts.sendText,
    deliver,
    places,
    providers: { ...standIns, ...real },
    routes: [...maps, ...outboxRoutes(outbox, rehearsals, appFolder), ...accountChooser(tokens, appFolder)],
  };
}
