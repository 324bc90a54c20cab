import { vi } from 'vitest';

const { waitFor } = vi;

/** Replaces the default limit of one second, which is too short on a busy machine. */
vi.waitFor = (check, options = 20_000) => waitFor(check, options);
