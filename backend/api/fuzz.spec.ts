import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import { roles } from '#domain/user/role';
import { demoUsers } from '#backend/demo/users';
import { pathPattern } from '#backend/engine/store/path';
import { parseFields, type Fields } from '#backend/engine/store/serialization';
import { logger } from '#backend/lib/logger';
import { callables } from '#backend/registry/functions';
import { rules } from '#backend/registry/rules';
import { connectAs, startDemoServer } from '#backend/testing/demo-server';
import { Fuzzer } from '#backend/testing/fuzzer';
import type { TestClient } from '#backend/testing/test-client';
import { requestSchema } from './request-schema.ts';

const CALLS_PER_FUNCTION = 24;
const WRITES_PER_RULE = 6;
const OTHER_REQUESTS = 200;

/** Set FUZZ_SEED to explore other input. */
const seed = process.env['FUZZ_SEED'] ?? '';

const server = await startDemoServer();
const rows = await server.backend.store.database.query<{ collection: string; id: string; data: string }>(
  'select collection, id, data from document order by version',
);
const documents = rows.map(row => ({
  ...row,
  path: `${row.collection}/${row.id}`,
  fields: parseFields(row.data),
}));

/** The demo data by field name. An argument such as `orderId` also gets the ids of the collection `orders`. */
const knownValues = new Map<string, unknown[]>();
const addKnown = (name: string, value: unknown) =>
  (knownValues.get(name) ?? knownValues.set(name, []).get(name)!).push(value);
for (const { collection, id, fields } of documents) {
  for (const [name, value] of Object.entries(fields)) addKnown(name, value);
  if (['orders', 'users'].includes(collection)) addKnown('id', id);
  addKnown(`${collection.split('/').at(-1)!.replace(/s$/, '')}Id`, id);
  if (collection === 'orders') for (const line of fields['products'] as Fields[]) addKnown('products', line);
  if (collection === 'users') addKnown('uid', id);
}

let loggedErrors: unknown[][] = [];
beforeEach(() => {
  loggedErrors = [];
  vi.spyOn(logger, 'error').mockImplementation((...parts) => void loggedErrors.push(parts));
});
afterEach(() => vi.restoreAllMocks());

/** Sends the requests in turn. Fails with the request and the logged error if one is answered with `internal`. */
async function expectNoInternalError(client: TestClient, requests: readonly object[]): Promise<void> {
  const failures: string[] = [];
  for (const request of requests)
    await client.request(request as never).catch(({ code }: ApiError) => {
      if (code !== 'internal') return;
      const cause = loggedErrors.at(-1)?.map(part => (part as Error).stack?.split('\n', 3).join('') ?? part);
      failures.push(`${JSON.stringify(request).slice(0, 600)}\n${cause?.join(' ')}`);
    });
  expect(failures).toEqual([]);
  await client.request({ do: 'read', path: 'settings/store' });
}

const times = <T>(count: number, create: (index: number) => T): T[] =>
  Array.from({ length: count }, (_, index) => create(index));

// The administrator comes last, because its writes damage the shop for everyone.
const fuzzedRoles = ['guest', ...roles.filter(role => role !== 'admin'), 'admin'] as const;
/** Connects in advance, because a fuzzed call may block a user. */
async function connectAll(): Promise<Map<string, TestClient>> {
  const clients = new Map<string, TestClient>();
  for (const role of fuzzedRoles) clients.set(role, await connectAs(role, server));
  return clients;
}
const [clients, queryClients, protocolClients] = [await connectAll(), await connectAll(), await connectAll()];

it.each(Object.entries(callables))('%s never answers with an internal error', async (name, { input }) => {
  for (const [role, client] of clients) {
    const fuzzer = new Fuzzer(seed + name + role, knownValues);
    const calls = times(CALLS_PER_FUNCTION, index => {
      const argument = fuzzer.generate(input);
      return { do: 'call', name, argument: index % 2 ? fuzzer.mutate(argument) : argument };
    });
    await expectNoInternalError(client, calls);
  }
});

describe.each(fuzzedRoles)('as %s', role => {
  it('survives malformed requests and queries', async () => {
    const fuzzer = new Fuzzer(seed + role, knownValues);
    const query = () => {
      const { collection, id, fields } = fuzzer.pick(documents);
      const [field, value] = fuzzer.pick([...Object.entries(fields), ['$id', id]]);
      const where = [
        [field, fuzzer.pick(['==', 'has', '<', '>=']), value],
        [field, 'in', [value]],
      ];
      const query = { where, orderBy: [field, 'ascending'], after: [value, id], limit: 5 };
      return { do: fuzzer.pick(['list', 'watch']), collection, query: fuzzer.mutate(query) };
    };
    // With `$time` the whole message would be a timestamp, which closes the connection.
    const anyRequest = () => ({
      ...(fuzzer.mutate(fuzzer.generate(requestSchema)) as object),
      $time: undefined,
    });
    // The live queries stay open, so that the writes below run into them.
    await expectNoInternalError(queryClients.get(role)!, times(OTHER_REQUESTS, query));
    await expectNoInternalError(protocolClients.get(role)!, times(OTHER_REQUESTS, anyRequest));
  });

  it('survives malformed writes to every path', async () => {
    const fuzzer = new Fuzzer(seed + role, knownValues);
    const uid = Object.values(demoUsers).find(user => user.role === role)?.uid ?? 'nobody';
    const writes = Object.keys(rules).flatMap(pattern => {
      const match = pathPattern(pattern);
      const matching = documents.filter(({ path }) => match(path));
      const own = matching.filter(({ path, data }) => (path + data).includes(uid));
      const empty = { path: pattern.replaceAll(/\{\w+\}/g, uid), fields: { name: '' } };
      const samples = [own, matching, [empty]].find(list => list.length)!;
      return times(WRITES_PER_RULE, index => {
        const { path, fields } = fuzzer.pick<{ path: string; fields: Fields }>(samples);
        const [name, value] = fuzzer.pick([...Object.entries(fields), ['name', '']]);
        return index % 2
          ? { kind: fuzzer.pick(['merge', 'update']), path, data: { [name]: fuzzer.mutate(value) } }
          : { kind: 'set', path: index ? `${path}${index}` : path, data: fuzzer.mutate(fields) };
      });
    });
    const requests = writes.map((write, index) => ({ do: 'write', writeId: `\0${index}`, writes: [write] }));
    await expectNoInternalError(clients.get(role)!, requests);
  }, 120_000);
});
