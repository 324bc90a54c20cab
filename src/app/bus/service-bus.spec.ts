import { TestBed } from '@angular/core/testing';
import { ErrorLog } from '#app/platform/log/error-log';
import { Bus } from './bus.ts';
import { serviceBus } from './service-bus.ts';

it('logs a failing handler under its place, and tells those who wait that no answer will come', async () => {
  const log = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: ErrorLog, useValue: { log } }] });
  const service = TestBed.runInInjectionContext(() => serviceBus('user-service'));
  const fault = new Error('no network');
  service.on('user:getUserInfo', () => Promise.reject(fault));

  const failed = new Promise(tell => TestBed.inject(Bus).on('requestFailed', tell));
  TestBed.inject(Bus).publish('user:getUserInfo');
  expect(await failed).toBe('user:getUserInfo');
  expect(log.mock.calls).toEqual([[fault, 'user-service:getUserInfo']]);
});
