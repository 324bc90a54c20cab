import { randomBytes, timingSafeEqual } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import type { ErrorCode } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire } from '#domain/cloud/values';
import type { DocumentStore } from '#backend/engine/store/store';
import { runCommand, type Command } from './command.ts';

interface Key {
  address: string;
  secret: string;
}

type Reply = { ok: unknown } | { refused: ErrorCode; text: string };

const keyFile = (dataDir: string) => join(dataDir, 'back-office.json');

/**
 * The embedded database belongs to one process. This lets the back-office command in while the shop runs: only from
 * this machine, and only with the key that lies in the data folder. Returns how to close it.
 */
export async function startAdminEndpoint(dataDir: string, store: DocumentStore): Promise<() => void> {
  if (store.database.pubSub) return () => {}; // the command opens the database itself
  const secret = randomBytes(32).toString('hex');
  const server = createServer(async (request, response) => {
    if (isRight(request, secret))
      response.end(JSON.stringify(toWire(await reply(await text(request), store))));
    else response.writeHead(403).end();
  });
  await new Promise<void>(open => server.listen(0, '127.0.0.1', open));
  const { port } = server.address() as AddressInfo;
  const key: Key = { address: `http://127.0.0.1:${port}`, secret };
  rmSync(keyFile(dataDir), { force: true }); // the mode below is for a new file
  writeFileSync(keyFile(dataDir), JSON.stringify(key), { mode: 0o600 });
  return () => {
    rmSync(keyFile(dataDir), { force: true });
    server.close();
    server.closeAllConnections();
  };
}

const isRight = ({ headers }: IncomingMessage, secret: string) => {
  const given = Buffer.from(headers.authorization ?? '');
  const right = Buffer.from(`Bearer ${secret}`);
  return given.length === right.length && timingSafeEqual(given, right);
};

async function reply(request: string, store: DocumentStore): Promise<Reply> {
  try {
    return { ok: await runCommand(fromWire(JSON.parse(request)) as Command, store) };
  } catch (error) {
    const { code, message } = error as ApiError;
    return { refused: error instanceof ApiError ? code : 'internal', text: message };
  }
}

export const hasAdminEndpoint = (dataDir: string) => existsSync(keyFile(dataDir));

/** Has the process that holds the data folder carry a command out. */
export async function callAdminEndpoint(dataDir: string, command: Command): Promise<unknown> {
  const key = JSON.parse(readFileSync(keyFile(dataDir), 'utf8')) as Key;
  const response = await fetch(key.address, {
    method: 'POST',
    headers: { Authorization: `Bearer ${key.secret}` },
    body: JSON.stringify(toWire(command)),
  });
  if (!response.ok) throw new Error(`The running shop does not let the command in (${response.status})`);
  const reply = fromWire(await response.json()) as Reply;
  if ('refused' in reply) throw new ApiError(reply.refused, reply.text);
  return reply.ok;
}
