import { expect, it } from 'vitest';
import type { User } from '#domain/user/user';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { PushService, type SendPush } from './push-service.ts';

const store = await openTestStore();
const heard: string[] = [];
const deliver: SendPush = async (token, { title }) => {
  if (token === 'broken') throw new Error('The service does not answer');
  if (token === 'sold') return 'gone';
  heard.push(`${token}: ${title}`);
  return 'delivered';
};
const push = new PushService(store, deliver);

it.each<[what: string, deviceTokens: string[] | undefined, heard: string[], kept: string[] | undefined]>([
  ['every device hears it', ['phone', 'tablet'], ['phone: Hello', 'tablet: Hello'], ['phone', 'tablet']],
  ['a device that is gone is forgotten', ['sold', 'phone'], ['phone: Hello'], ['phone']],
  [
    'one that fails does not cost the others theirs',
    ['broken', 'phone'],
    ['phone: Hello'],
    ['broken', 'phone'],
  ],
  ['nobody listens', undefined, [], undefined],
])('%s', async (_, deviceTokens, expected, kept) => {
  heard.length = 0;
  await store.transaction(tx => tx.set('users/asha', { name: 'Asha', deviceTokens }));
  await push.sendToUser('asha', { title: 'Hello', body: '' });
  expect(heard).toEqual(expected);
  expect((await store.read<User>('users/asha'))?.deviceTokens).toEqual(kept);
});

it('fails when nobody could be reached, so that a job tries again', async () => {
  await store.transaction(tx => tx.set('users/asha', { deviceTokens: ['broken'] }));
  await expect(push.sendToUser('asha', { title: 'Hello', body: '' })).rejects.toThrow('does not answer');
});
