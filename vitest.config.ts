import { defineConfig } from 'vitest/config';

/** The backend and the shared rules; the app's own tests run through `ng test`. */
export default defineConfig({
  test: {
    include: ['domain/**/*.spec.ts', 'backend/**/*.spec.ts', 'tools/**/*.spec.mjs'],
    environment: 'node',
    globalSetup: 'backend/engine/testing/database-template.ts',
    setupFiles: 'backend/engine/testing/always-prefetch.ts',
    silent: 'passed-only',
    testTimeout: 20_000,
    hookTimeout: 60_000,
  },
});
