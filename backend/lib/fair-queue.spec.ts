import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, expect, it, vi } from 'vitest';
import { runForClient, type Client } from './current-client.ts';
import { FairQueue } from './fair-queue.ts';

afterEach(() => vi.useRealTimers());

/** Records the order in which tasks run. Each of them "takes" the given time on the queue's own clock. */
function createQueue(veryLongTaskMs?: number) {
  let time = 0;
  const order: string[] = [];
  const queue = new FairQueue({
    ...{ concurrency: 1, perAccount: 1, restFactor: 4, clock: () => time },
    ...(veryLongTaskMs && { veryLongTaskMs }),
  });
  const run = (
    account: string,
    durationMs = 1,
    kind = `takes ${durationMs}`,
    options: Partial<Client> = {},
  ) =>
    runForClient({ account, isStaff: false, ...options }, () =>
      queue.run(kind, async () => {
        order.push(account);
        await nextTurn();
        time += durationMs;
      }),
    );
  return { run, order };
}

it('lets accounts take turns, however much one of them asks for', async () => {
  const { run, order } = createQueue();
  await Promise.all([...Array.from({ length: 50 }, () => run('busy')), run('a'), run('b'), run('a')]);
  expect(order.slice(0, 7).toSorted()).toEqual(['a', 'a', 'b', 'busy', 'busy', 'busy', 'busy']);
});

it('lets someone who asks now and then go before a hundred accounts that always ask for a little', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const queue = new FairQueue({ concurrency: 1, perAccount: 1 });
  const order: string[] = [];
  const ask = (account: string) =>
    runForClient({ account, isStaff: false }, () =>
      queue.run('short', async () => {
        order.push(account);
        await nextTurn();
        vi.advanceTimersByTime(5);
      }),
    );
  let isOver = false;
  const attackers = Array.from({ length: 100 }, async (_, index) => {
    while (!isOver) await ask(`attacker ${index}`);
  });
  const waits: number[] = [];
  for (let request = 0; request < 30; request++) {
    const before = order.length;
    await ask('shopper');
    waits.push(order.length - before);
    // The shopper uses several times as much time as each attacker.
    for (const end = order.length + 20; order.length < end;) await nextTurn();
  }
  isOver = true;
  await Promise.all(attackers);
  expect(Math.max(...waits.slice(10))).toBeLessThan(10);
});

it('lets someone who asks for little go before a hundred accounts with long tasks, which still get turns', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const { run, order } = createQueue();
  const attackers = Array.from({ length: 100 }, (_, index) => `attacker ${index}`);
  await run('shopper', 2);
  await run('attacker 0', 50);
  const attacks = attackers.flatMap(account => [run(account, 50), run(account, 50)]);
  order.length = 0;
  for (let request = 0; request < 20; request++) await run('shopper', 2);
  expect(order.length).toBeLessThan(50);
  await Promise.all(attacks);

  order.length = 0;
  const long = run('patient', 50);
  await Promise.all([long, ...Array.from({ length: 50 }, (_, index) => run(`shopper ${index}`, 2))]);
  expect(order.indexOf('patient')).toBeLessThan(10);
});

it('commits and serves requests while thousands of updates wait', async () => {
  const { run, order } = createQueue();
  const updates = Array.from({ length: 2000 }, (_, index) =>
    run(`updates of ${index}`, 1, 'update', { isBackground: true }),
  );
  await Promise.all([run('shopper'), run('')]);
  expect(order.length).toBeLessThan(10);

  order.length = 0;
  await Promise.all(Array.from({ length: 40 }, (_, index) => run(`shopper ${index}`)));
  const updateCount = order.filter(account => account.startsWith('updates')).length;
  expect(updateCount).toBeGreaterThan(2);
  expect(updateCount).toBeLessThan(10);
  await Promise.all(updates);
});

it('runs the short tasks of an account first, as soon as their duration is known', async () => {
  const { run, order } = createQueue();
  const durations: number[] = [];
  const runTask = (durationMs: number) => run('office', durationMs).then(() => durations.push(durationMs));
  await Promise.all([runTask(9), runTask(1)]);
  await Promise.all([9, 9, 9, 1, 1].map(runTask));
  expect(durations.slice(2)).toEqual([9, 1, 1, 9, 9]);
  expect(order).toHaveLength(7);
});

it('runs a long task of an account although its short ones never end', async () => {
  const { run, order } = createQueue();
  await Promise.all([run('office', 9), run('office', 1)]);
  let isOver = false;
  const keepAsking = async () => {
    while (!isOver) await run('office', 1);
  };
  const colleagues = Array.from({ length: 5 }, keepAsking);
  order.length = 0;
  const long = run('office', 9).then(() => (isOver = true));
  while (!isOver && order.length < 100) await nextTurn();
  expect(isOver).toBe(true);
  isOver = true;
  await Promise.all([long, ...colleagues]);
});

it('makes an account pause between long tasks, but not staff, short tasks or others', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const { run, order } = createQueue();
  await run('guest', 1);
  await run('staff', 1000, 'long', { isStaff: true });
  await run('guest', 1000, 'long');
  order.length = 0;

  const waiting = run('guest', 1000, 'long');
  await Promise.all([
    run('staff', 1000, 'long', { isStaff: true }),
    run('other', 1000, 'long'),
    run('guest', 1),
  ]);
  expect(order).toEqual(['staff', 'other', 'guest']);
  // The rest of almost four seconds is due as soon as more than two are owed.
  await vi.advanceTimersByTimeAsync(1900);
  expect(order).toHaveLength(3);
  await vi.advanceTimersByTimeAsync(100);
  await waiting;
  expect(order).toEqual(['staff', 'other', 'guest', 'guest']);
});

it('leaves time between very long tasks, also if each is from another account', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const { run, order } = createQueue(40);
  await run('a', 100, 'very long');
  const waiting = run('b', 100, 'very long');
  await run('shopper');
  expect(order).toEqual(['a', 'shopper']);
  await vi.advanceTimersByTimeAsync(210);
  await waiting;
  expect(order).toEqual(['a', 'shopper', 'b']);
});

it('makes an account pause between many short updates, but not between short requests', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const { run, order } = createQueue();
  const repeat = (account: string, options: Partial<Client>) =>
    Promise.all(Array.from({ length: 1000 }, () => run(account, 1, 'short', options)));
  await repeat('shopper', {});
  order.length = 0;
  const updates = repeat('updates of a shopper', { isBackground: true });
  for (let turn = 0; turn < 2000; turn++) await nextTurn();
  // Each takes four times as long again, of which two seconds can be owed.
  expect(order.length).toBeGreaterThan(450);
  expect(order.length).toBeLessThan(550);
  for (let second = 0; second < 3; second++) {
    await vi.advanceTimersByTimeAsync(1000);
    for (let turn = 0; turn < 2000; turn++) await nextTurn();
  }
  await updates;
});
