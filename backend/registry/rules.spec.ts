import { randomUUID } from 'node:crypto';
import { expect, it } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import type { Write } from '#domain/cloud/protocol';
import type { AnyPath } from '#domain/cloud/document-types';
import { AccessControl } from '#backend/engine/access/access-control';
import { guest, type Caller } from '#backend/engine/access/caller';
import { GuardedStore } from '#backend/engine/access/guarded-store';
import { callers, managerOf } from '#backend/testing/as-caller';
import { rules } from './rules.ts';
import { findSample, store } from './testing/demo-documents.ts';

const access = new AccessControl(rules);

/** None of them owns a document or has a permission. */
const strangers: Record<string, Caller> = {
  guest,
  shopper: callers.shopper,
  agent: callers.agent,
  vendor: callers.vendor,
  manager: managerOf(),
};

const privatePatterns = [
  'oneTimeCodes/{id}',
  'signInWays/{id}',
  'sessions/{id}',
  'secrets/{name}',
  'productFiles/{id}',
];

const attempt = (caller: Caller, write: Write): Promise<string> =>
  new GuardedStore(store, access, caller).write(randomUUID(), [write]).then(
    () => 'accepted',
    ({ code, message }: ApiError) => `${code}: ${message}`,
  );

const read = (caller: Caller, path: string): Promise<string> =>
  new GuardedStore(store, access, caller).read(path).then(
    document => (document ? 'found' : 'missing'),
    ({ code, message }: ApiError) => `${code}: ${message}`,
  );

it.each([...Object.keys(rules), ...privatePatterns])(
  '%s: a stranger gets the same answer for a right guess, a wrong guess and a missing document',
  async pattern => {
    const { path, fields: stored } = findSample(pattern);
    const fields = { ...stored, secret: 'right' };
    const rejection = `denied: You may not write ${path}`;
    const guesses = Object.entries(fields).flatMap(([name, value]) => [
      { [name]: value },
      { [name]: 'wrong' },
    ]);

    for (const [role, caller] of Object.entries(strangers)) {
      await store.transaction(tx => tx.set(path as AnyPath, fields));
      // A caller who can read the document has nothing to guess.
      const answer = await read(caller, path);
      if (caller !== guest && answer === 'found') continue;
      const expectRejected = async (write: Write) =>
        expect(await attempt(caller, write), `${role}: ${JSON.stringify(write)}`).toBe(rejection);

      for (const data of [{}, ...guesses]) await expectRejected({ kind: 'update', path, data });
      await expectRejected({ kind: 'merge', path, data: { secret: 'right' } });
      await expectRejected({ kind: 'set', path, data: fields });
      await expectRejected({ kind: 'delete', path });

      await store.transaction(tx => tx.delete(path));
      if (answer !== 'found') expect(await read(caller, path), role).toBe(answer);
      await expectRejected({ kind: 'update', path, data: { secret: 'right' } });
      await expectRejected({ kind: 'merge', path, data: { secret: 'right' } });
      await expectRejected({ kind: 'delete', path });
    }
    await store.transaction(tx => tx.set(path as AnyPath, fields));
  },
);
