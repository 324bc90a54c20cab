import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { ApiError } from '#domain/cloud/api-error';
import type { Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { TestApp } from './test-app.ts';

let backend: BackendProcess;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

type Request = { [T in Topic]: [topic: T, ...args: Topics[T]] }[Topic];

it.each<Request>([
  ['best-sellers:getBestSellers'],
  ['brands:getAllBrandsForAdmin'],
  ['coupon-codes:getAllCouponCodes'],
  ['user:getAllDeliveryAgents'],
  ['wallet:getCashbackList'],
  ['wallet:getUserWalletDetails', 'someone'],
])('%s reports that a live query could not be started', async (...[topic, ...args]) => {
  const app = TestApp.start(backend);
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  vi.spyOn(TestBed.inject(Documents), 'watch').mockImplementation(
    (_collection, _query, _onUpdate, onError) => {
      onError?.(new ApiError('unavailable'));
      return { stop: () => {} };
    },
  );
  expect(await app.request('requestFailed', topic, ...(args as Topics[Topic]))).toEqual([
    topic,
    'unavailable',
  ]);
});
