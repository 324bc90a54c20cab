import { TestBed } from '@angular/core/testing';
import { builtInEnvironment, type EnvironmentConfig } from '#domain/config/environment';
import type { FirstVisit } from '#domain/page/first-visit';
import { HomeContent } from '#app/services/widgets/home-content';
import { Documents } from '../cloud/documents.ts';
import { LocalStore } from '../storage/local-store.ts';
import type { StoredValues } from '../storage/stored-values.ts';
import { ConfigService } from './config.service.ts';
import { FirstVisitLoader } from './first-visit-loader.ts';

/** `settings` is the server's response. Without it, the read only times out. `firstVisit` is sent over HTTP. */
function start(settings?: object, firstVisit?: FirstVisit) {
  const read = (_: string, timeoutMs = 30_000) =>
    new Promise((resolve, reject) => {
      if (settings) setTimeout(resolve, 5, { id: 'environment', ...settings });
      else if (timeoutMs !== Infinity) setTimeout(reject, timeoutMs);
    });
  TestBed.configureTestingModule({ providers: [{ provide: Documents, useValue: { read } }] });
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () =>
    firstVisit ? Response.json(firstVisit) : Response.error(),
  );
  return { config: TestBed.inject(ConfigService), store: TestBed.inject(LocalStore) };
}

afterEach(() => void vi.restoreAllMocks());

it('starts a first visit with the data that the page preloaded', async () => {
  const storeInfo = { storeName: 'Corner shop', storePhone: '', welcomeMsg: '' };
  const homePage = { pageName: 'Home', sections: [] };
  const settings = { multiVendor: true };
  const { config, store } = start(undefined, { settings, storeInfo, homePage, languages: [] });
  await config.loadConfig();
  expect(config.environment).toEqual({ ...builtInEnvironment, multiVendor: true });
  expect(await store.get('storeInfo')).toEqual(storeInfo);
  expect(await TestBed.inject(HomeContent).read()).toEqual(homePage);
});

it.each<[string, 'uid' | 'region', StoredValues['uid' | 'region']]>([
  ['a signed-in user, whose prices can differ', 'uid', 'asha'],
  [
    'a region, which limits the home page',
    'region',
    { id: 'north', name: '', pincode: null, vendorId: null },
  ],
])('does not use the preloaded data with %s', async (_, key, value) => {
  const homePage = { pageName: 'Home', sections: [] };
  const { config, store } = start({ multiVendor: true }, { homePage, languages: [] });
  await store.set(key, value);
  await config.loadConfig();
  expect(config.environment.multiVendor).toBe(true);
  expect(TestBed.inject(FirstVisitLoader).loaded).toBeUndefined();
});

it('merges the server settings over the defaults on first launch and caches the result', async () => {
  const settings = { envPaytmActive: false, productImageLimit: 8, razorpay: { description: 'Fruit' } };
  const { config, store } = start(settings);
  await config.loadConfig();
  expect(config.environment).toEqual({ ...builtInEnvironment, ...settings });
  expect(await store.get('envConfig')).toEqual(config.environment);
});

it('starts with the cached settings and refreshes them in the background', async () => {
  const { config, store } = start({ multiVendor: true });
  await store.set('envConfig', { storeName: 'Corner shop' } as EnvironmentConfig); // cached by an older version
  await config.loadConfig();
  expect(config.environment).toEqual({ ...builtInEnvironment, storeName: 'Corner shop' });
  await vi.waitFor(() =>
    expect(config.environment).toMatchObject({ storeName: 'Corner shop', multiVendor: true }),
  );
});

it('starts with the defaults when the server does not respond', async () => {
  vi.useFakeTimers();
  const { config } = start();
  const loaded = config.loadConfig();
  await vi.advanceTimersByTimeAsync(4000);
  await loaded;
  expect(config.environment).toBe(builtInEnvironment);
});

it('reads the settings over the connection when the request for the first visit is never answered', async () => {
  vi.useFakeTimers();
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(timeoutMs => {
    const controller = new AbortController();
    setTimeout(() => controller.abort(), timeoutMs);
    return controller.signal;
  });
  const { config } = start({ multiVendor: true });
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    (_, init) =>
      new Promise((_, reject) => init?.signal?.addEventListener('abort', () => reject(new TypeError()))),
  );
  void config.loadConfig();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(config.environment.multiVendor).toBe(true);
});

it('does not hold up a save that refreshes the settings when the connection is lost', async () => {
  vi.useFakeTimers();
  const { config } = start();
  const refreshed = vi.fn();
  void config.getEnvFromDB().then(refreshed);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(refreshed).toHaveBeenCalled();
});
