import { randomUUID } from 'node:crypto';
import type { Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import type { Listed } from '#domain/cloud/values';
import { Access, type RulesTable } from '../access.ts';
import { guest, type Caller } from '../caller.ts';
import { GuardedStore } from '../guarded-store.ts';
import { rules } from '../rules/index.ts';
import type { Store } from '../store.ts';
import { listed } from '../stored.ts';

/** Callers for tables of "who does what". */
export const callers = {
  guest,
  shopper: { uid: 'asha', role: 'user', grants: [], approved: true },
  neighbour: { uid: 'ravi', role: 'user', grants: [], approved: true },
  agent: { uid: 'dev', role: 'deliveryAgent', grants: [], approved: true },
  vendor: { uid: 'vera', role: 'vendor', grants: [], approved: true },
  admin: { uid: 'boss', role: 'admin', grants: [], approved: true },
} satisfies Record<string, Caller>;

export const managerOf = (...grants: string[]): Caller => ({
  uid: 'mani',
  role: 'manager',
  grants,
  approved: true,
});

/** The store as a caller meets it, rules included. */
export function asCaller(store: Store, caller: Caller, table: RulesTable = rules) {
  const guarded = new GuardedStore(store, new Access(table), caller);
  const write = (write: Write) => guarded.write(randomUUID(), [write]);
  return {
    read: async <T>(path: string) => {
      const shown = await guarded.read(path);
      return shown && listed<T>(shown);
    },
    list: async <T>(collection: string, query: Query = {}): Promise<Listed<T>[]> =>
      (await guarded.list(collection, query)).map(shown => listed<T>(shown)),
    set: (path: string, data: object) => write({ kind: 'set', path, data }),
    merge: (path: string, data: object) => write({ kind: 'merge', path, data }),
    update: (path: string, data: Record<string, unknown>) => write({ kind: 'update', path, data }),
    delete: (path: string) => write({ kind: 'delete', path }),
  };
}
