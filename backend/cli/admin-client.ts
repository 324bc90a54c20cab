import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ErrorCode } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire } from '#domain/cloud/values';

export const actions = ['get', 'list', 'put', 'merge', 'delete', 'export', 'import'] as const;

/** An admin CLI command. It bypasses the access rules, because the operator of the machine has full access. */
export interface Command {
  action: (typeof actions)[number];
  /** A document or collection path; a file path for `export` and `import`. */
  path: string;
  data?: unknown;
}

export interface EndpointCredentials {
  address: string;
  secret: string;
}

export type CommandResponse = { ok: unknown } | { error: ErrorCode; message: string };

export const credentialsFile = (dataDir: string) => join(dataDir, 'back-office.json');

export const hasAdminEndpoint = (dataDir: string) => existsSync(credentialsFile(dataDir));

/** Runs a command in the server process that has locked the data folder. */
export async function callAdminEndpoint(dataDir: string, command: Command): Promise<unknown> {
  const credentials = JSON.parse(readFileSync(credentialsFile(dataDir), 'utf8')) as EndpointCredentials;
  const response = await fetch(credentials.address, {
    method: 'POST',
    headers: { Authorization: `Bearer ${credentials.secret}` },
    body: JSON.stringify(toWire(command)),
  });
  if (!response.ok) throw new Error(`The running shop does not let the command in (${response.status})`);
  const result = fromWire(await response.json()) as CommandResponse;
  if ('error' in result) throw new ApiError(result.error, result.message);
  return result.ok;
}
