import { expect, it } from 'vitest';
import { Outbox } from './outbox.ts';

it('keeps a sign-in code while many push messages are sent', () => {
  const outbox = new Outbox();
  outbox.add({ kind: 'text message', to: '+919000000001', text: '123456' });
  for (let number = 1; number <= 300; number++)
    outbox.add({ kind: 'push', to: 'phone', text: `Message ${number}` });
  expect(outbox.newestFirst).toHaveLength(201);
  expect(outbox.newestFirst[0]).toMatchObject({ text: 'Message 300' });
  expect(outbox.newestFirst.at(-1)).toMatchObject({ text: '123456' });
});
