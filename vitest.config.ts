import { defineConfig } from 'vitest/config';

/** The backend and the shared rules; the app's own tests run through `ng test`. */
export default defineConfig({
  test: {
    include: ['domain/**/*.spec.ts', 'backend/**/*.spec.ts', 'tools/**/*.spec.mjs'],
    environment: 'node',
    globalSetup: 'backend/engine/testing/database-template.ts',
    setupFiles: 'backend/engine/testing/always-prefetch.ts',
    silent: 'passed-only',
    // On a busy machine the tests with many concurrent requests take over twenty seconds.
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
