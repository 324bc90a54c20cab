import { randomUUID } from 'node:crypto';
import { expect, it } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import type { Write } from '#domain/cloud/protocol';
import { AccessControl } from '#backend/engine/access/access-control';
import { guest, type Caller } from '#backend/engine/access/caller';
import { GuardedStore } from '#backend/engine/access/guarded-store';
import { pathPattern } from '#backend/engine/store/path';
import { parseFields, type Fields } from '#backend/engine/store/serialization';
import { seedDemoShop } from '#backend/demo/seed';
import { DocumentStore } from '#backend/engine/store/store';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { callers, managerOf } from '#backend/testing/as-caller';
import { rules } from './rules.ts';
import { triggers } from './triggers.ts';

const demoStore = await openTestStore(triggers);
await seedDemoShop(demoStore);
/** The same database without triggers, so that the tests can create and delete any document. */
const store = await DocumentStore.open(demoStore.database, []);
const access = new AccessControl(rules);
const demoDocuments = await store.database.query<{ path: string; data: string }>(
  `select collection || '/' || id as path, data from document order by 1`,
);

/** None of them owns a document or has a permission. */
const strangers: Record<string, Caller> = {
  guest,
  shopper: callers.shopper,
  agent: callers.agent,
  vendor: callers.vendor,
  manager: managerOf(),
};

const privatePatterns = ['oneTimeCodes/{id}', 'signInWays/{id}', 'sessions/{id}', 'secrets/{name}'];

/** A demo document if there is one, so that the rule sees realistic fields. */
function findSample(pattern: string): { path: string; fields: Fields } {
  const match = pathPattern(pattern);
  const demo = demoDocuments.find(({ path }) => match(path));
  return {
    path: demo?.path ?? pattern.replaceAll(/\{\w+\}/g, 'someone'),
    fields: { ...(demo && parseFields(demo.data)), secret: 'right' },
  };
}

const attempt = (caller: Caller, write: Write): Promise<string> =>
  new GuardedStore(store, access, caller).write(randomUUID(), [write]).then(
    () => 'accepted',
    ({ code, message }: ApiError) => `${code}: ${message}`,
  );

const canRead = (caller: Caller, path: string): Promise<boolean> =>
  new GuardedStore(store, access, caller).read(path).then(
    () => true,
    () => false,
  );

it.each([...Object.keys(rules), ...privatePatterns])(
  '%s: a stranger gets the same rejection for a right guess, a wrong guess and a missing document',
  async pattern => {
    const { path, fields } = findSample(pattern);
    const rejection = `denied: You may not write ${path}`;
    const guesses = Object.entries(fields).flatMap(([name, value]) => [
      { [name]: value },
      { [name]: 'wrong' },
    ]);

    for (const [role, caller] of Object.entries(strangers)) {
      await store.transaction(tx => tx.set(path, fields));
      // A caller who can read the document has nothing to guess.
      if (caller !== guest && (await canRead(caller, path))) continue;
      const expectRejected = async (write: Write) =>
        expect(await attempt(caller, write), `${role}: ${JSON.stringify(write)}`).toBe(rejection);

      for (const data of [{}, ...guesses]) await expectRejected({ kind: 'update', path, data });
      await expectRejected({ kind: 'merge', path, data: { secret: 'right' } });
      await expectRejected({ kind: 'set', path, data: fields });
      await expectRejected({ kind: 'delete', path });

      await store.transaction(tx => tx.delete(path));
      await expectRejected({ kind: 'update', path, data: { secret: 'right' } });
      await expectRejected({ kind: 'merge', path, data: { secret: 'right' } });
      await expectRejected({ kind: 'delete', path });
    }
    await store.transaction(tx => tx.set(path, fields));
  },
);
