import { resolve } from 'node:path';
import { StartupError } from '#backend/lib/startup-error';
import type { GoogleMapsConfig } from '#backend/integrations/maps/google-maps';
import type { SmsGatewayConfig } from '#backend/integrations/sms/gateway';

/** What belongs to the machine and to the shop's accounts elsewhere; all else stands in the shop's own records. */
export interface Config {
  port: number;
  /** Absolute. Holds the embedded database and the uploaded files. */
  dataDir: string;
  /** A PostgreSQL server in place of the embedded database. */
  databaseUrl?: string;
  /** The address under which everybody reaches the shop, without a slash at its end. */
  publicUrl?: string;
  /** A proxy in front says in X-Forwarded-For who is asking; without one, anybody could claim to be somebody else. */
  behindProxy: boolean;
  /** Begin with a shop that has something to show. */
  demoShop: boolean;
  accounts: IntegrationsConfig;
}

/** A stand-in takes the place of each that is missing. */
export interface IntegrationsConfig {
  texts?: SmsGatewayConfig;
  /** The file of a Firebase service account. */
  push?: string;
  geocoder?: GoogleMapsConfig;
  /** Client ids of the web page and the phone apps. */
  google?: readonly string[];
  apple?: readonly string[];
  facebook?: { id: string; secret: string };
}

export function loadConfig(environment: NodeJS.ProcessEnv): Config {
  const text = (name: string) => environment[name]?.trim() || undefined;
  const list = (name: string) => text(name)?.split(/[\s,]+/);
  const port = Number(text('PORT') ?? 8100);
  if (!Number.isInteger(port) || port < 0 || port > 65535)
    throw new StartupError('PORT is not the number of a port');

  const textsUrl = text('TEXT_MESSAGES_URL');
  const geocoderKey = text('GEOCODER_KEY');
  const facebookId = text('FACEBOOK_APP_ID');
  return {
    port,
    dataDir: resolve(text('DATA_DIR') ?? 'data'),
    databaseUrl: text('DATABASE_URL'),
    publicUrl: text('PUBLIC_URL')?.replace(/\/+$/, ''),
    behindProxy: text('BEHIND_PROXY') === 'yes',
    demoShop: text('DEMO_SHOP') === 'yes',
    accounts: {
      texts: textsUrl
        ? {
            url: textsUrl,
            authorization: text('TEXT_MESSAGES_AUTHORIZATION'),
            body: text('TEXT_MESSAGES_BODY') ?? '{"to": "{to}", "text": "{text}"}',
          }
        : undefined,
      push: text('PUSH_ACCOUNT_FILE'),
      geocoder: geocoderKey
        ? {
            key: geocoderKey,
            url: text('GEOCODER_URL') ?? 'https://maps.googleapis.com/maps/api/geocode/json',
            distancesUrl: text('DISTANCES_URL') ?? 'https://maps.googleapis.com/maps/api/distancematrix/json',
          }
        : undefined,
      google: list('GOOGLE_CLIENT_IDS'),
      apple: list('APPLE_CLIENT_IDS'),
      facebook: facebookId ? { id: facebookId, secret: text('FACEBOOK_APP_SECRET') ?? '' } : undefined,
    },
  };
}
