import { expect, it, vi } from 'vitest';
import { serverEnvironment } from './bootstrap.mjs';

it.each([
  ['fills a new database with the demo', {}, 'yes'],
  ['keeps a public shop empty', { TEXT_MESSAGES_URL: 'https://sms.example' }, undefined],
  ['does as it is told', { DEMO_SHOP: 'no' }, 'no'],
])('%s', (_, environment, isDemo) => {
  for (const name of ['TEXT_MESSAGES_URL', 'DEMO_SHOP']) vi.stubEnv(name, environment[name]);
  expect(serverEnvironment().DEMO_SHOP).toBe(isDemo);
  vi.unstubAllEnvs();
});
