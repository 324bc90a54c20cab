import { TestBed } from '@angular/core/testing';
import { Documents } from '#app/platform/cloud/documents';
import { LocalStore } from '#app/platform/storage/local-store';
import { ManagerAccess } from './manager-access.ts';

it('keeps the permissions of a manager while they cannot be read, until the record is gone', async () => {
  const read = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: Documents, useValue: { read } }] });
  const store = TestBed.inject(LocalStore);
  await store.set('uid', 'm1');
  await store.set('userRole', 'manager');
  const managers = TestBed.inject(ManagerAccess);

  read.mockRejectedValueOnce(new Error('failed'));
  expect(await managers.getManagerData()).toEqual({ status: false });
  read.mockResolvedValueOnce({ active: true, permissions: ['admin-orders'] });
  expect(await managers.hasPermission('admin-orders')).toBe(true);
  read.mockRejectedValue(new Error('failed'));
  expect(await managers.hasPermission('admin-orders')).toBe(true);
  expect(await managers.hasPermission('admin-products')).toBe(false);
  // Without them, the home page would lock the manager out.
  expect(await managers.getManagerData()).toMatchObject({ status: true, active: true });
  read.mockResolvedValue(undefined);
  expect(await managers.hasPermission('admin-orders')).toBe(false);
});
