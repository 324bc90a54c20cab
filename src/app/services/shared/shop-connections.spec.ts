import { TestBed } from '@angular/core/testing';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { Providers } from '#app/platform/sign-in/providers';
import { ShopConnections } from './shop-connections.ts';

it('asks again when the connection is restored after a failed request', async () => {
  const call = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue({ hasGeocoder: true });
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
  isOffline.set(true);
  TestBed.tick();
  await connections.load();
  expect(connections.hasGeocoder()).toBeUndefined();
  isOffline.set(false);
  await vi.waitFor(() => expect(connections.hasGeocoder()).toBe(true));
});
