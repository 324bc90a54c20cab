import { inject, Service } from '@angular/core';
import type { ManagerPermission, ManagerPermissions } from '#domain/user/manager-permissions';
import { Documents } from '#app/platform/cloud/documents';
import { LocalStore } from '#app/platform/storage/local-store';

type ManagerResult = ({ status: true } & ManagerPermissions) | { status: false };

@Service()
export class ManagerAccess {
  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);

  /** True for an administrator, or an active manager with one of the permissions. */
  async hasPermission(...anyOf: readonly ManagerPermission[]): Promise<boolean> {
    const role = await this.store.get('userRole');
    if (role !== 'manager') return role === 'admin';
    const manager = await this.getManagerData();
    return (
      manager.status && manager.active && anyOf.some(permission => manager.permissions.includes(permission))
    );
  }

  /**
   * Loads and caches the signed-in manager's permissions. A failed read withdraws none: the last known ones apply, and the
   * server checks every request anyway. `status` is false if none are known.
   */
  async getManagerData(): Promise<ManagerResult> {
    const manager = await this.readManager().catch(() => this.store.get('manager'));
    return manager ? { ...manager, status: true } : { status: false };
  }

  private async readManager(): Promise<ManagerPermissions | undefined> {
    const uid = await this.store.get('uid');
    const found = uid && (await this.documents.read(`features/managers/managersList/${uid}`));
    if (!found) return undefined;
    const manager = { ...found, status: true } as const;
    await this.store.set('manager', manager);
    return manager;
  }
}
