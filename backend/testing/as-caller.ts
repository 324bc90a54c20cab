import { randomUUID } from 'node:crypto';
import type { Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import type { RecordAt, RecordIn } from '#domain/cloud/document-types';
import type { ManagerPermission } from '#domain/user/manager-permissions';
import { AccessControl, type RulesTable } from '#backend/engine/access/access-control';
import { guest, type Caller } from '#backend/engine/access/caller';
import { GuardedStore } from '#backend/engine/access/guarded-store';
import { rules } from '#backend/registry/rules';
import type { DocumentStore } from '#backend/engine/store/store';
import { toDocument } from '#backend/engine/store/serialization';

/** One caller per role, for table-driven access tests. */
export const callers = {
  guest,
  shopper: { uid: 'asha', role: 'user', permissions: [] },
  otherShopper: { uid: 'ravi', role: 'user', permissions: [] },
  agent: { uid: 'dev', role: 'deliveryAgent', permissions: [] },
  vendor: { uid: 'vera', role: 'vendor', permissions: [] },
  admin: { uid: 'boss', role: 'admin', permissions: [] },
} satisfies Record<string, Caller>;

export const managerOf = (...permissions: ManagerPermission[]): Caller => ({
  uid: 'mani',
  role: 'manager',
  permissions,
});

/** Returns the store's read and write methods with this caller's access rules applied. */
export function asCaller(store: DocumentStore, caller: Caller, table: RulesTable = rules) {
  const guarded = new GuardedStore(store, new AccessControl(table), caller);
  const write = (write: Write) => guarded.write(randomUUID(), [write]);
  return {
    read: async <Path extends string>(path: Path) => {
      const projected = await guarded.read(path);
      return projected && toDocument<RecordAt<Path>>(projected);
    },
    list: async <Collection extends string>(collection: Collection, query: Query = {}) =>
      (await guarded.list(collection, query)).map(projected => toDocument<RecordIn<Collection>>(projected)),
    set: (path: string, data: object) => write({ kind: 'set', path, data }),
    merge: (path: string, data: object) => write({ kind: 'merge', path, data }),
    update: (path: string, data: Record<string, unknown>) => write({ kind: 'update', path, data }),
    delete: (path: string) => write({ kind: 'delete', path }),
  };
}
