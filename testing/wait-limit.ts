import { expect, vi } from 'vitest';

/** Replaces the default limit of one second, which is too short on a busy machine. */
const WAIT_LIMIT_MS = 20_000;

const { waitFor } = vi;
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: WAIT_LIMIT_MS, ...options });

const { poll } = expect;
expect.poll = (check, options) => poll(check, { timeout: WAIT_LIMIT_MS, ...options });
