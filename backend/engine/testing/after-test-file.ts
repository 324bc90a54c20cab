import { afterAll } from 'vitest';

const cleanups: (() => unknown)[] = [];
afterAll(async () => {
  for (const cleanUp of cleanups.reverse()) await cleanUp();
});

/** Runs the function at the end of the test file. Unlike `afterAll`, it also works in a test or in `beforeAll`. */
export const afterTestFile = (cleanUp: () => unknown): void => void cleanups.push(cleanUp);
