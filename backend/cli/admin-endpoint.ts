import { randomBytes } from 'node:crypto';
import { rmSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire } from '#domain/cloud/values';
import type { DocumentStore } from '#backend/engine/store/store';
import { isSameSecret } from '#backend/lib/is-same-secret';
import {
  credentialsFile,
  type Command,
  type CommandResponse,
  type EndpointCredentials,
} from './admin-client.ts';
import { commandSchema, runCommand } from './command.ts';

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
