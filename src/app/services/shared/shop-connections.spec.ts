import { TestBed } from '@angular/core/testing';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { Providers } from '#app/platform/sign-in/providers';
import { ShopConnections } from './shop-connections.ts';

afterEach(() => void vi.useRealTimers());

it.each([
  ['when the connection is restored', true],
  ['after a while, if the connection was there', false],
])('asks again after a failed request %s', async (_, wasOffline) => {
  vi.useFakeTimers();
  const call = vi.fn().mockRejectedValueOnce(new Error('failed')).mockResolvedValue({ hasGeocoder: true });
  TestBed.configureTestingModule({
    providers: [
      { provide: Functions, useValue: { call } },
      { provide: ConfigService, useValue: { environment: {} } },
      { provide: Providers, useValue: {} },
    ],
  });
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  const { isOffline } = TestBed.inject(Connectivity);
  const connections = TestBed.inject(ShopConnections);
  isOffline.set(wasOffline);
  TestBed.tick();
  await connections.load();
  expect(connections.hasGeocoder()).toBeUndefined();
  isOffline.set(false);
  await vi.advanceTimersByTimeAsync(wasOffline ? 0 : 30_000);
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(0);
  expect(connections.hasGeocoder()).toBe(true);
});
