import { UnansweredError } from './unanswered-error.ts';
import { UnconfirmedRequests } from './unconfirmed-requests.ts';

it('repeats the key of a request whose response was lost, but not for the same request much later', async () => {
  vi.useFakeTimers();
  const requests = new UnconfirmedRequests();
  const keys: string[] = [];
  const credit = (amount: number, isAnswered: boolean) =>
    requests
      .send([amount], async key => {
        keys.push(key);
        if (!isAnswered) throw new UnansweredError();
      })
      .catch(() => undefined);
  await credit(100, false);
  await credit(50, false);
  await credit(100, false);
  expect(keys[1]).not.toBe(keys[0]);
  expect(keys[2]).toBe(keys[0]);
  await vi.advanceTimersByTimeAsync(60 * 60_000);
  await credit(100, true);
  await credit(50, true);
  await credit(50, true);
  expect(new Set(keys).size).toBe(5);
});
