import { resolve } from 'node:path';
import { z } from 'zod';
import { StartupError } from '#backend/lib/startup-error';
import type { GoogleMapsConfig } from '#backend/integrations/maps/google-maps';
import type { S3Config } from '#backend/integrations/object-store/s3-store';
import type { SmsGatewayConfig } from '#backend/integrations/sms/gateway';

/** Deployment settings and credentials, read from environment variables. All other settings are in the database. */
export interface Config {
  port: number;
  /** The address to listen on. By default loopback in sandbox mode, and all interfaces otherwise. */
  host?: string;
  /** Absolute path of the directory for the embedded database and the uploaded files. */
  dataDir: string;
  /** A PostgreSQL server to use instead of the embedded database. */
  databaseUrl?: string;
  /** The public base URL, without a trailing slash. */
  publicUrl?: string;
  /** Whether to trust X-Forwarded-For. Without a reverse proxy that sets the header, clients could spoof their IP. */
  behindProxy: boolean;
  /** The most WebSocket connections from one IP address. */
  maxConnectionsPerIp?: number;
  /** The calling codes to which sign-in codes are sent. By default only the shop's own. */
  countryCodes?: readonly string[];
  /** The most sign-in codes that the whole shop sends in an hour. */
  maxCodesPerHour?: number;
  /** The most paid maps requests of the whole shop in an hour. */
  maxMapsRequestsPerHour?: number;
  /** Whether to seed the database with demo data. */
  demoShop: boolean;
  integrations: IntegrationsConfig;
}

/** Credentials of external services. One that is not configured is switched off, or a fake in sandbox mode. */
export interface IntegrationsConfig {
  sms?: SmsGatewayConfig;
  /** Path of a Firebase service account file. */
  push?: string;
  geocoder?: GoogleMapsConfig;
  /** The bucket for uploaded files. Without it they are stored in the data directory. */
  s3?: S3Config;
  /** OAuth client ids of the web app and the native apps. */
  google?: readonly string[];
  apple?: readonly string[];
  facebook?: { id: string; secret: string };
}

const optionalString = z.string().optional();
const yesNo = optionalString.transform(value => value === 'yes');
const optionalList = optionalString.transform(value => value?.split(/[\s,]+/));
const positiveInteger = z.coerce.number('must be a positive number').int().positive();

const environmentSchema = z.object({
  PORT: z.coerce.number('must be a port number from 0 to 65535').int().min(0).max(65535).default(8100),
  HOST: optionalString,
  DATA_DIR: z.string().default('data'),
  DATABASE_URL: optionalString,
  PUBLIC_URL: optionalString.transform(url => url?.replace(/\/+$/, '')),
  BEHIND_PROXY: yesNo,
  MAX_CONNECTIONS_PER_IP: positiveInteger.default(200),
  SMS_COUNTRY_CODES: optionalList.refine(
    codes => codes?.every(code => /^\+[1-9]\d{0,5}$/.test(code)) ?? true,
    'must be calling codes such as +91,+971',
  ),
  SMS_CODES_PER_HOUR: positiveInteger.optional(),
  MAPS_REQUESTS_PER_HOUR: positiveInteger.optional(),
  DEMO_SHOP: yesNo,
  TEXT_MESSAGES_URL: optionalString,
  TEXT_MESSAGES_AUTHORIZATION: optionalString,
  TEXT_MESSAGES_BODY: z.string().default('{"to": "{to}", "text": "{text}"}'),
  S3_BUCKET_URL: z.url({ protocol: /^https?$/, error: 'must be an http or https URL' }).optional(),
  S3_REGION: z.string().default('us-east-1'),
  S3_ACCESS_KEY_ID: optionalString,
  S3_SECRET_ACCESS_KEY: optionalString,
  PUSH_ACCOUNT_FILE: optionalString,
  GEOCODER_KEY: optionalString,
  GEOCODER_URL: z.string().default('https://maps.googleapis.com/maps/api/geocode/json'),
  DISTANCES_URL: z.string().default('https://routes.googleapis.com/distanceMatrix/v2:computeRouteMatrix'),
  DIRECTIONS_URL: z.string().default('https://routes.googleapis.com/directions/v2:computeRoutes'),
  PLACES_URL: z.string().default('https://places.googleapis.com/v1/places'),
  GOOGLE_CLIENT_IDS: optionalList,
  APPLE_CLIENT_IDS: optionalList,
  FACEBOOK_APP_ID: optionalString,
  FACEBOOK_APP_SECRET: z.string().default(''),
});

/** Blank variables count as unset. Throws a StartupError that names each invalid variable. */
function parseEnvironment(environment: NodeJS.ProcessEnv): z.infer<typeof environmentSchema> {
  const trimmed = Object.entries(environment).map(([name, value]) => [name, value?.trim() || undefined]);
  const result = environmentSchema.safeParse(Object.fromEntries(trimmed));
  if (result.success) return result.data;
  throw new StartupError(
    result.error.issues.map(({ path, message }) => `${path.join('.')}: ${message}`).join('\n'),
  );
}

/** A partial configuration is an error: falling back to the folder would scatter files across the servers. */
function parseS3Config(env: z.infer<typeof environmentSchema>): S3Config | undefined {
  const { S3_BUCKET_URL: url, S3_ACCESS_KEY_ID: accessKeyId, S3_SECRET_ACCESS_KEY: secretAccessKey } = env;
  if (!url && !accessKeyId && !secretAccessKey) return undefined;
  if (!url || !accessKeyId || !secretAccessKey)
    throw new StartupError('S3_BUCKET_URL, S3_ACCESS_KEY_ID and S3_SECRET_ACCESS_KEY must be set together');
  return { bucketUrl: url.replace(/\/+$/, ''), region: env.S3_REGION, accessKeyId, secretAccessKey };
}

export function loadConfig(environment: NodeJS.ProcessEnv): Config {
  const env = parseEnvironment(environment);
  return {
    port: env.PORT,
    host: env.HOST,
    dataDir: resolve(env.DATA_DIR),
    databaseUrl: env.DATABASE_URL,
    publicUrl: env.PUBLIC_URL,
    behindProxy: env.BEHIND_PROXY,
    maxConnectionsPerIp: env.MAX_CONNECTIONS_PER_IP,
    countryCodes: env.SMS_COUNTRY_CODES,
    maxCodesPerHour: env.SMS_CODES_PER_HOUR,
    maxMapsRequestsPerHour: env.MAPS_REQUESTS_PER_HOUR,
    demoShop: env.DEMO_SHOP,
    integrations: {
      sms: env.TEXT_MESSAGES_URL
        ? {
            url: env.TEXT_MESSAGES_URL,
            authorization: env.TEXT_MESSAGES_AUTHORIZATION,
            body: env.TEXT_MESSAGES_BODY,
          }
        : undefined,
      push: env.PUSH_ACCOUNT_FILE,
      geocoder: env.GEOCODER_KEY
        ? {
            key: env.GEOCODER_KEY,
            url: env.GEOCODER_URL,
            distancesUrl: env.DISTANCES_URL,
            directionsUrl: env.DIRECTIONS_URL,
            placesUrl: env.PLACES_URL,
          }
        : undefined,
      s3: parseS3Config(env),
      google: env.GOOGLE_CLIENT_IDS,
      apple: env.APPLE_CLIENT_IDS,
      facebook: env.FACEBOOK_APP_ID
        ? { id: env.FACEBOOK_APP_ID, secret: env.FACEBOOK_APP_SECRET }
        : undefined,
    },
  };
}
