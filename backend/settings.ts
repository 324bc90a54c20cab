import { resolve } from 'node:path';

/** What belongs to the machine and to the shop's accounts elsewhere; all else stands in the shop's own records. */
export interface Settings {
  port: number;
  /** Absolute. Holds the embedded database and the uploaded files. */
  dataDir: string;
  /** A PostgreSQL server in place of the embedded database. */
  databaseUrl?: string;
  /** The address under which everybody reaches the shop, without a slash at its end. */
  publicUrl?: string;
  /** A proxy in front says in X-Forwarded-For who is asking; without one, anybody could claim to be somebody else. */
  behindProxy: boolean;
}

export function readSettings(environment: NodeJS.ProcessEnv): Settings {
  const text = (name: string) => environment[name]?.trim() || undefined;
  const port = Number(text('PORT') ?? 8100);
  if (!Number.isInteger(port) || port < 0 || port > 65535)
    throw new Error('PORT is not the number of a port');
  return {
    port,
    dataDir: resolve(text('DATA_DIR') ?? 'data'),
    databaseUrl: text('DATABASE_URL'),
    publicUrl: text('PUBLIC_URL')?.replace(/\/+$/, ''),
    behindProxy: text('BEHIND_PROXY') !== undefined,
  };
}
