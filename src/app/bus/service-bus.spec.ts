import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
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

it.each<[ending: string, handler: () => unknown, outcome: object]>([
  ['what its handler returned', async () => 'Charged', { succeeded: true, result: 'Charged' }],
  [
    'why its handler failed',
    () => Promise.reject(new ApiError('conflict')),
    { succeeded: false, error: { code: 'conflict' } },
  ],
  [
    'a failure if the user signs out before it ends',
    () => new Promise(() => TestBed.inject(Bus).publish('auth:signedOut')),
    { succeeded: false, error: { code: 'signed-out' } },
  ],
])('resolves a request to %s', async (_, handler, outcome) => {
  TestBed.configureTestingModule({ providers: [{ provide: ErrorLog, useValue: { log: () => undefined } }] });
  const service = TestBed.runInInjectionContext(() => serviceBus('wallet-service'));
  service.on('wallet:chargeUser', handler as () => Promise<string>);
  const request = TestBed.inject(Bus).request('wallet:chargeUser', { amount: 5, msg: '' }, 'asha');
  expect(await request).toMatchObject(outcome);
});
