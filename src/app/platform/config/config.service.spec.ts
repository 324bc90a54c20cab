import { TestBed } from '@angular/core/testing';
import { builtInEnvironment, type EnvironmentConfig } from '#domain/config/environment';
import { Documents } from '../cloud/documents.ts';
import { LocalStore } from '../storage/local-store.ts';
import { ConfigService } from './config.service.ts';

/** `settings` come over the network; without them it never answers. */
function start(settings?: object) {
  const read = () =>
    new Promise(answer => settings && setTimeout(answer, 5, { id: 'environment', ...settings }));
  TestBed.configureTestingModule({ providers: [{ provide: Documents, useValue: { read } }] });
  return { config: TestBed.inject(ConfigService), store: TestBed.inject(LocalStore) };
}

beforeEach(() => localStorage.clear());
afterEach(() => vi.useRealTimers());

it('lets the settings win key by key on the first start, and keeps the result', async () => {
  const settings = { envPaytmActive: false, productImageLimit: 8, razorpay: { description: 'Fruit' } };
  const { config, store } = start(settings);
  await config.loadConfig();
  expect(config.environment).toEqual({ ...builtInEnvironment, ...settings });
  expect(await store.get('envConfig')).toEqual(config.environment);
});

it('starts with the kept settings at once, and has the new ones a moment later', async () => {
  const { config, store } = start({ multiVendor: true });
  await store.set('envConfig', { storeName: 'Corner shop' } as EnvironmentConfig); // by an older app
  await config.loadConfig();
  expect(config.environment).toEqual({ ...builtInEnvironment, storeName: 'Corner shop' });
  await vi.waitFor(() =>
    expect(config.environment).toMatchObject({ storeName: 'Corner shop', multiVendor: true }),
  );
});

it('starts without the backend too', async () => {
  vi.useFakeTimers();
  const { config } = start();
  const loaded = config.loadConfig();
  await vi.advanceTimersByTimeAsync(4000);
  await loaded;
  expect(config.environment).toBe(builtInEnvironment);
});
