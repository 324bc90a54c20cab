import { defineConfig } from 'vitest/config';

/** The backend and the shared rules; the app's own tests run through `ng test`. */
export default defineConfig({
  test: {
    include: ['domain/**/*.spec.ts', 'backend/**/*.spec.ts', 'tools/**/*.spec.mjs'],
    environment: 'node',
    globalSetup: 'backend/engine/testing/database-template.ts',
    setupFiles: ['backend/engine/testing/always-prefetch.ts', 'testing/wait-limit.ts'],
    silent: 'passed-only',
    // On a busy machine the tests with many concurrent requests take over a minute.
    testTimeout: 180_000,
    hookTimeout: 180_000,
  },
});
