import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { requestTurn } from './request-turns.ts';

it('starts the request of someone who pauses before those of a hundred who never do, and all in the end', async () => {
  const started: string[] = [];
  const request = (account: string) =>
    requestTurn({ account, isStaff: false }).then(() => void started.push(account));
  let isOver = false;
  const keepAsking = async (account: string) => {
    while (!isOver) await request(account);
  };
  const attacks = Array.from({ length: 100 }, (_, index) => keepAsking(`attacker ${index}`));
  for (const end = performance.now() + 1000; performance.now() < end;) await nextTurn();

  const waits: number[] = [];
  for (let visit = 0; visit < 20; visit++) {
    const before = started.length;
    await request(`shopper ${visit}`);
    waits.push(started.length - before);
  }
  isOver = true;
  await Promise.all(attacks);
  expect(Math.max(...waits)).toBeLessThan(5);
  expect(new Set(started).size).toBe(120);
});
