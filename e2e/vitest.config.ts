import { defineConfig } from 'vitest/config';

/** End-to-end tests: the built app in a real browser against a real backend. */
export default defineConfig({
  test: {
    include: ['e2e/**/*.e2e.ts'],
    environment: 'node',
    globalSetup: 'e2e/support/global-setup.ts',
    testTimeout: 120_000,
    hookTimeout: 60_000,
    // Each test file starts its own backend and browser.
    maxWorkers: 2,
  },
});
