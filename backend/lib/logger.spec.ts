import { format } from 'node:util';
import { expect, it, vi } from 'vitest';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { logger } from './logger.ts';

const { database } = await openTestStore();

it('logs what went wrong in the database, without the rejected values', async () => {
  const output = vi.spyOn(console, 'error').mockReturnValue();
  const sql = `insert into document values ('payment', $1, null, 1)`;
  const error = await database.query(sql, ['sk_live_secret']).catch((cause: unknown) => cause);
  logger.error('Saving failed:', error);
  logger.error('Saving failed:', new Error('Not saved', { cause: error }));
  for (const entry of output.mock.calls.map(parts => format(...parts))) {
    expect(entry).not.toContain('sk_live_secret');
    expect(entry).toMatch(/^\S+Z ERROR Saving failed: [^]*null value in column "data"[^]*code: 23502/);
  }
  expect(output).toHaveBeenCalledTimes(2);
});
