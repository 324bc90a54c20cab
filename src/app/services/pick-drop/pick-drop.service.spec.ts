import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { PickDropService } from './pick-drop.service.ts';

it.each([
  ['was stored by an earlier attempt', async () => ({ status: 'delivered' }), 'saved'],
  ['was cancelled', async () => ({ status: 'cancelled' }), 'conflict'],
  ["is another agent's", () => Promise.reject(new ApiError('denied')), 'conflict'],
  ['cannot be read', () => Promise.reject(new ApiError('unavailable')), 'failed'],
] as const)('the refused delivery of a job that %s', async (_, read, outcome) => {
  const update = () => Promise.reject(new ApiError('denied'));
  TestBed.configureTestingModule({ providers: [{ provide: Documents, useValue: { read, update } }] });
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  expect(await TestBed.inject(PickDropService).setStatus('job', 'delivered')).toBe(outcome);
});
