import { withDefaults } from '#domain/settings/read-settings';
import { resolveCaller, guest, type Caller, type CallerRecords } from '#backend/engine/access/caller';
import { pathPattern } from '#backend/engine/store/path';
import type { DocumentStore } from '#backend/engine/store/store';

const ENVIRONMENT_PATH = 'settings/environment';
const callerPathPatterns = {
  user: 'users/{uid}',
  block: 'block/{uid}',
  manager: 'features/managers/managersList/{uid}',
  vendor: 'features/multiVendor/vendors/{uid}',
};

/** Loads a user's role and permissions and notifies listeners of changes, so that they take effect immediately. */
export class CallerResolver {
  private readonly store: DocumentStore;
  private readonly listeners = new Map<string, Set<() => void>>();

  constructor(store: DocumentStore) {
    this.store = store;
    const uidMatchers = Object.values(callerPathPatterns).map(pathPattern);
    store.events.on('committed', documents => {
      for (const { collection, id } of documents) {
        const path = `${collection}/${id}`;
        if (path === ENVIRONMENT_PATH) return this.notifyAll();
        for (const uid of uidMatchers.flatMap(match => match(path) ?? [])) this.notify(uid);
      }
    });
    store.events.on('missed', () => this.notifyAll());
  }

  /** Returns the caller, or undefined if the user is blocked. */
  async read(uid: string | undefined): Promise<Caller | undefined> {
    if (!uid) return guest;
    const paths = Object.values(callerPathPatterns).map(pattern => pattern.replace('{uid}', uid));
    const [user, block, manager, vendor, settings] = await this.store.readAll([...paths, ENVIRONMENT_PATH]);
    const environment = withDefaults('settings/environment', settings);
    return resolveCaller(uid, { user, block, manager, vendor, environment } as CallerRecords);
  }

  /** Calls the listener whenever the caller must be reloaded. Returns an unsubscribe function. */
  onChange(uid: string, listener: () => void): () => void {
    const listeners = this.listeners.get(uid) ?? new Set();
    this.listeners.set(uid, listeners.add(listener));
    return () => {
      listeners.delete(listener);
      if (!listeners.size && this.listeners.get(uid) === listeners) this.listeners.delete(uid);
    };
  }

  private notify(uid: string): void {
    for (const listener of this.listeners.get(uid) ?? []) listener();
  }

  private notifyAll(): void {
    for (const uid of this.listeners.keys()) this.notify(uid);
  }
}
