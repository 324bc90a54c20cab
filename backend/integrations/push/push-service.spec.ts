import { expect, it } from 'vitest';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { PushService, type SendPush } from './push-service.ts';

const store = await openTestStore();
const delivered: string[] = [];
const sendPush: SendPush = async (token, { title }) => {
  if (token === 'broken') throw new Error('Push service unavailable');
  if (token === 'unregistered') return 'gone';
  delivered.push(`${token}: ${title}`);
  return 'delivered';
};
const push = new PushService(store, sendPush);

it.each<
  [
    title: string,
    deviceTokens: string[] | undefined,
    delivered: string[],
    remainingTokens: string[] | undefined,
  ]
>([
  ['delivers to every device', ['phone', 'tablet'], ['phone: Hello', 'tablet: Hello'], ['phone', 'tablet']],
  ['removes an unregistered device token', ['unregistered', 'phone'], ['phone: Hello'], ['phone']],
  [
    'delivers to the other devices when one fails',
    ['broken', 'phone'],
    ['phone: Hello'],
    ['broken', 'phone'],
  ],
  ['does nothing for a user without devices', undefined, [], undefined],
])('%s', async (_, deviceTokens, expected, remainingTokens) => {
  delivered.length = 0;
  await store.transaction(tx => tx.set('users/asha', { name: 'Asha', deviceTokens }));
  await push.sendToUser('asha', { title: 'Hello', body: '' });
  expect(delivered).toEqual(expected);
  expect((await store.read('users/asha'))?.deviceTokens).toEqual(remainingTokens);
});

it('throws when every delivery fails, so that the job is retried', async () => {
  await store.transaction(tx => tx.set('users/asha', { deviceTokens: ['broken'] }));
  await expect(push.sendToUser('asha', { title: 'Hello', body: '' })).rejects.toThrow('unavailable');
});
