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

  /** Loads and caches the signed-in manager's permissions. `status` is false if there are none or the read fails. */
  async getManagerData(): Promise<ManagerResult> {
    const uid = await this.store.get('uid');
    if (!uid) return { status: false };
    const path = `features/managers/managersList/${uid}` as const;
    const found = await this.documents.read(path).catch(() => undefined);
    if (!found) return { status: false };
    const manager = { ...found, status: true } as const;
    await this.store.set('manager', manager);
    return manager;
  }
}
