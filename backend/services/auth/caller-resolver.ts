import { resolveCaller, guest, type Caller, type CallerRecords } from '#backend/engine/access/caller';
import { pathPattern } from '#backend/engine/store/path';
import type { DocumentStore } from '#backend/engine/store/store';

const environment = 'settings/environment';
const ownRecords = {
  user: 'users/{uid}',
  block: 'block/{uid}',
  manager: 'features/managers/managersList/{uid}',
  vendor: 'features/multiVendor/vendors/{uid}',
};

/** Finds out who is asking, and tells when that changes: a role, a block or a grant counts at once. */
export class CallerResolver {
  private readonly store: DocumentStore;
  private readonly followers = new Map<string, Set<() => void>>();

  constructor(store: DocumentStore) {
    this.store = store;
    const uidIn = Object.values(ownRecords).map(pathPattern);
    store.events.on('written', documents => {
      for (const { collection, id } of documents) {
        const path = `${collection}/${id}`;
        if (path === environment) return this.tellAll();
        for (const uid of uidIn.flatMap(uidIn => uidIn(path) ?? [])) this.tell(uid);
      }
    });
    store.events.on('missed', () => this.tellAll());
  }

  /** Undefined for somebody who is blocked. */
  async read(uid: string | undefined): Promise<Caller | undefined> {
    if (!uid) return guest;
    const paths = Object.values(ownRecords).map(pattern => pattern.replace('{uid}', uid));
    const [user, block, manager, vendor, settings] = await this.store.readAll([...paths, environment]);
    return resolveCaller(uid, { user, block, manager, vendor, environment: settings } as CallerRecords);
  }

  /** Calls back when the caller should be read anew; returns how to stop. */
  onChange(uid: string, changed: () => void): () => void {
    const followers = this.followers.get(uid) ?? new Set();
    this.followers.set(uid, followers.add(changed));
    return () => {
      followers.delete(changed);
      if (!followers.size && this.followers.get(uid) === followers) this.followers.delete(uid);
    };
  }

  private tell(uid: string): void {
    for (const changed of this.followers.get(uid) ?? []) changed();
  }

  private tellAll(): void {
    for (const uid of this.followers.keys()) this.tell(uid);
  }
}
