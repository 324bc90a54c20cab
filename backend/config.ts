import { resolve } from 'node:path';
import { z } from 'zod';
import { StartupError } from '#backend/lib/startup-error';
import { isOneLetterOff } from '#backend/lib/typing-mistake';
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
const optionalList = optionalString.transform(value => value?.split(/[\s,]+/));
const yesNo = z.stringbool({ error: 'must be yes or no' }).default(false);

const wholeNumber = (min: number, max: number, error: string) =>
  z.coerce.number(error).int(error).min(min, error).max(max, error);
const positiveInteger = wholeNumber(1, Number.MAX_SAFE_INTEGER, 'must be a whole number from 1');

/** `fetch` accepts no URL with a user name. */
const webUrl = z
  .url({ protocol: /^https?$/, error: 'must be a URL that starts with https:// or http://', abort: true })
  .refine(url => !new URL(url).username, 'must be a URL without a user name')
  // `URL` accepts most other characters, such as a comma in place of a point.
  .refine(url => /^[\w.:[\]-]+$/.test(new URL(url).hostname), 'must be a URL with a valid host name');

const publicUrl = webUrl
  .refine(url => new URL(url).href === `${new URL(url).origin}/`, 'must be a URL without a path')
  .transform(url => new URL(url).origin);

/** The driver also accepts the path of a Unix socket, and a URL that names it instead of a host. */
const isDatabaseUrl = (url: string) =>
  /^(\/|socket:)/.test(url) ||
  (/^postgres(ql)?:/.test(url) && URL.canParse(url.replace(/(@|:\/\/)\//, '$1localhost/')));

const databaseUrl = z
  .string()
  .refine(
    isDatabaseUrl,
    'must be a URL such as postgres://shop:password@host/shop, with %23 for a # in the password',
  );

/** `fetch` accepts only these characters in a header. */
const headerValue = z.string().regex(/^[\t\x20-\x7e\x80-\xff]*$/, 'must not contain special characters');

/** The placeholders are part of strings, so a JSON template is itself valid JSON. */
const messageTemplate = z
  .string()
  .refine(body => body.includes('{to}') && body.includes('{text}'), 'must contain {to} and {text}')
  .refine(
    body => !body.startsWith('{') || isJson(body),
    'must be valid JSON, because it starts with a brace',
  );

function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

const environmentSchema = z.object({
  PORT: wholeNumber(0, 65535, 'must be a port number from 0 to 65535').default(8100),
  HOST: optionalString,
  DATA_DIR: z.string().default('data'),
  DATABASE_URL: databaseUrl.optional(),
  PUBLIC_URL: publicUrl.optional(),
  BEHIND_PROXY: yesNo,
  MAX_CONNECTIONS_PER_IP: positiveInteger.default(200),
  SMS_COUNTRY_CODES: optionalList.refine(
    codes => codes?.every(code => /^\+[1-9]\d{0,5}$/.test(code)) ?? true,
    'must be calling codes such as +91,+971',
  ),
  SMS_CODES_PER_HOUR: positiveInteger.optional(),
  MAPS_REQUESTS_PER_HOUR: positiveInteger.optional(),
  DEMO_SHOP: yesNo,
  TEXT_MESSAGES_URL: webUrl.optional(),
  TEXT_MESSAGES_AUTHORIZATION: headerValue.optional(),
  TEXT_MESSAGES_BODY: messageTemplate.default('{"to": "{to}", "text": "{text}"}'),
  S3_BUCKET_URL: webUrl.optional(),
  S3_REGION: z.string().default('us-east-1'),
  S3_ACCESS_KEY_ID: optionalString,
  S3_SECRET_ACCESS_KEY: optionalString,
  PUSH_ACCOUNT_FILE: optionalString,
  GEOCODER_KEY: headerValue.optional(),
  GEOCODER_URL: webUrl.default('https://maps.googleapis.com/maps/api/geocode/json'),
  DISTANCES_URL: webUrl.default('https://routes.googleapis.com/distanceMatrix/v2:computeRouteMatrix'),
  DIRECTIONS_URL: webUrl.default('https://routes.googleapis.com/directions/v2:computeRoutes'),
  PLACES_URL: webUrl.default('https://places.googleapis.com/v1/places'),
  GOOGLE_CLIENT_IDS: optionalList,
  APPLE_CLIENT_IDS: optionalList,
  FACEBOOK_APP_ID: optionalString,
  FACEBOOK_APP_SECRET: optionalString,
});

type Variables = z.infer<typeof environmentSchema>;
export const variableNames = Object.keys(environmentSchema.shape);

/** Variables that do nothing without others. The service would be off, or a fake, and look as if it were configured. */
const requiredVariables: { readonly [Name in keyof Variables]?: readonly (keyof Variables)[] } = {
  TEXT_MESSAGES_AUTHORIZATION: ['TEXT_MESSAGES_URL'],
  TEXT_MESSAGES_BODY: ['TEXT_MESSAGES_URL'],
  // Falling back to the folder would scatter files across the servers.
  S3_BUCKET_URL: ['S3_ACCESS_KEY_ID', 'S3_SECRET_ACCESS_KEY'],
  S3_REGION: ['S3_BUCKET_URL'],
  S3_ACCESS_KEY_ID: ['S3_BUCKET_URL'],
  S3_SECRET_ACCESS_KEY: ['S3_BUCKET_URL'],
  GEOCODER_URL: ['GEOCODER_KEY'],
  DISTANCES_URL: ['GEOCODER_KEY'],
  DIRECTIONS_URL: ['GEOCODER_KEY'],
  PLACES_URL: ['GEOCODER_KEY'],
  FACEBOOK_APP_ID: ['FACEBOOK_APP_SECRET'],
  FACEBOOK_APP_SECRET: ['FACEBOOK_APP_ID'],
};

/**
 * Blank variables count as unset. Throws a StartupError that says which lines to change. A shop that ignored them would
 * open, and only its customers would notice.
 */
function parseEnvironment(environment: NodeJS.ProcessEnv): Variables {
  const variables = Object.fromEntries(
    Object.entries(environment).flatMap(([name, value]) => (value?.trim() ? [[name, value.trim()]] : [])),
  );
  const misspelled = Object.keys(variables).flatMap(name => {
    // If the known variable is set as well, the other one belongs to another program.
    const meant = variableNames.includes(name)
      ? undefined
      : variableNames.find(known => isOneLetterOff(name, known) && !(known in variables));
    return meant ? [`${name}: unknown. Rename it to ${meant}, or remove it`] : [];
  });
  if (misspelled.length) throw new StartupError(misspelled.join('\n'));

  const { data, error } = environmentSchema.safeParse(variables);
  const invalid = error?.issues.map(({ path, message }) => `${path.join('.')}: ${message}`) ?? [];
  const missing = Object.entries(requiredVariables).flatMap(([name, required]) =>
    required
      .filter(other => variables[name] && !variables[other])
      .map(other => `${other}: needed by ${name}`),
  );
  if (!data || missing.length) throw new StartupError([...invalid, ...missing].join('\n'));
  return data;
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
      s3: env.S3_BUCKET_URL
        ? {
            bucketUrl: env.S3_BUCKET_URL.replace(/\/+$/, ''),
            region: env.S3_REGION,
            accessKeyId: env.S3_ACCESS_KEY_ID!,
            secretAccessKey: env.S3_SECRET_ACCESS_KEY!,
          }
        : undefined,
      google: env.GOOGLE_CLIENT_IDS,
      apple: env.APPLE_CLIENT_IDS,
      facebook: env.FACEBOOK_APP_ID
        ? { id: env.FACEBOOK_APP_ID, secret: env.FACEBOOK_APP_SECRET! }
        : undefined,
    },
  };
}
