import { expect, it, onTestFinished, vi } from 'vitest';
import { startTestServer } from '#backend/testing/start-test-server';

const server = await startTestServer();

it('resumes a session with one read of the caller, and takes the write lock only to extend it once a day', async () => {
  const { user } = await server.signIn('+919000000001');
  const { store, callers } = server.backend;
  const client = await server.connect();
  const [transaction, readCaller] = [vi.spyOn(store, 'transaction'), vi.spyOn(callers, 'read')];
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks());
  const resumeAfter = (days: number) => {
    vi.setSystemTime(Date.now() + days * 24 * 60 * 60_000);
    return client.request({ do: 'resume', session: user.session });
  };

  expect(await resumeAfter(0)).toEqual({ ...user, device: undefined });
  await client.request({ do: 'identityToken' });
  expect(transaction).not.toHaveBeenCalled();
  expect(readCaller.mock.calls.filter(([uid]) => uid === user.uid)).toHaveLength(1);
  expect([await resumeAfter(179), await resumeAfter(179), await resumeAfter(181)]).toMatchObject([
    { uid: user.uid },
    { uid: user.uid },
    null,
  ]);
});
