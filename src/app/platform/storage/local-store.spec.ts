import { TestBed } from '@angular/core/testing';
import { LocalStore } from './local-store.ts';

it('keeps values until the page is closed if the browser storage is full', async () => {
  const store = TestBed.inject(LocalStore);
  await store.set('userName', 'Asha');
  const setItem = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await store.set('userName', 'Ravi');
  await store.set('uid', 'ravi');
  expect([await store.get('userName'), await store.get('uid')]).toEqual(['Ravi', 'ravi']);
  await store.keepOnly('userName');
  expect([await store.get('userName'), await store.get('uid')]).toEqual(['Ravi', undefined]);

  setItem.mockRestore();
  await store.set('userName', 'Mira');
  expect(await store.get('userName')).toBe('Mira');
  await store.remove('userName');
  expect(await store.get('userName')).toBeUndefined();
});
