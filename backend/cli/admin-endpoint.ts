import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { z } from 'zod';
import type { ErrorCode } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire } from '#domain/cloud/values';
import type { DocumentStore } from '#backend/engine/store/store';
import { isSameSecret } from '#backend/lib/is-same-secret';
import { commandSchema, runCommand, type Command } from './command.ts';

interface EndpointCredentials {
  address: string;
  secret: string;
}

type CommandResponse = { ok: unknown } | { error: ErrorCode; message: string };

const credentialsFile = (dataDir: string) => join(dataDir, 'back-office.json');

/**
 * Only one process can open the embedded database, so the admin CLI sends its commands to the running server. The
 * endpoint listens on loopback only and requires the secret stored in the data folder. Returns a function that stops it.
 */
export async function startAdminEndpoint(dataDir: string, store: DocumentStore): Promise<() => void> {
  if (store.database.pubSub) return () => {}; // With a PostgreSQL server, the CLI connects directly.
  const secret = randomBytes(32).toString('hex');
  const server = createServer((request, response) => {
    if (!isAuthorized(request, secret)) return void response.writeHead(403).end();
    // The client's `fetch` gives up after five minutes of silence, but exporting a large shop may take longer.
    const keepAlive = setInterval(() => response.write(' '), 60_000);
    void handleCommand(request, store)
      .then(body => response.end(body))
      .finally(() => clearInterval(keepAlive));
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  const credentials: EndpointCredentials = { address: `http://127.0.0.1:${port}`, secret };
  rmSync(credentialsFile(dataDir), { force: true }); // The mode below applies only to a new file.
  writeFileSync(credentialsFile(dataDir), JSON.stringify(credentials), { mode: 0o600 });
  return () => {
    rmSync(credentialsFile(dataDir), { force: true });
    server.close();
    server.closeAllConnections();
  };
}

const isAuthorized = ({ headers }: IncomingMessage, secret: string) =>
  isSameSecret(headers.authorization ?? '', `Bearer ${secret}`);

/** Runs the request's command and returns the response body. Never rejects: errors are part of the response. */
async function handleCommand(request: IncomingMessage, store: DocumentStore): Promise<string> {
  try {
    return encodeResponse({ ok: await runCommand(parseCommand(await text(request)), store) });
  } catch (error) {
    const { code, message } = error as ApiError;
    return encodeResponse({ error: error instanceof ApiError ? code : 'internal', message });
  }
}

const encodeResponse = (response: CommandResponse) => JSON.stringify(toWire(response));

function parseCommand(body: string): Command {
  let json: unknown;
  try {
    json = JSON.parse(body);
  } catch {
    throw new ApiError('invalid', 'The request body is not valid JSON');
  }
  const parsed = commandSchema.safeParse(fromWire(json));
  if (!parsed.success) throw new ApiError('invalid', z.prettifyError(parsed.error));
  return parsed.data;
}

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
