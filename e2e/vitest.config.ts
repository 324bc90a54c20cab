import { defineConfig } from 'vitest/config';

/** Journeys through the whole shop, in a real browser. */
export default defineConfig({
  test: {
    include: ['e2e/**/*.e2e.ts'],
    environment: 'node',
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // Each file has a shop and a browser of its own.
    maxWorkers: 2,
  },
});
