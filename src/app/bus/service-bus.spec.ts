import { TestBed } from '@angular/core/testing';
import { ErrorLog } from '#app/platform/log/error-log';
import { Bus } from './bus.ts';
import { serviceBus } from './service-bus.ts';

it('logs a failing handler with its location and publishes requestFailed', async () => {
  const log = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: ErrorLog, useValue: { log } }] });
  const service = TestBed.runInInjectionContext(() => serviceBus('user-service'));
  const error = new Error('no network');
  service.on('user:getUserInfo', () => Promise.reject(error));

  const failed = new Promise(resolve => TestBed.inject(Bus).on('requestFailed', resolve));
  TestBed.inject(Bus).publish('user:getUserInfo');
  expect(await failed).toBe('user:getUserInfo');
  expect(log.mock.calls).toEqual([[error, 'user-service:getUserInfo']]);
});
