import { inject, Service } from '@angular/core';
import type { ManagerPermissions } from '#domain/user/manager-permissions';
import { Documents } from '#app/platform/cloud/documents';
import { LocalStore } from '#app/platform/storage/local-store';

type ManagerAnswer = ({ status: true } & ManagerPermissions) | { status: false };

@Service()
export class ManagerAccess {
  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);

  /** Of the person who is signed in; false also when it cannot be read. */
  async getManagerData(): Promise<ManagerAnswer> {
    const uid = await this.store.get('uid');
    const path = `features/managers/managersList/${uid}`;
    const found = await this.documents.read<ManagerPermissions>(path).catch(() => undefined);
    if (!found) return { status: false };
    const manager = { ...found, status: true } as const;
    await this.store.set('manager', manager);
    return manager;
  }
}
