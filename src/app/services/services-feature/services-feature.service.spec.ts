import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { TestApp } from '../testing/test-app.ts';
import type { RequestDraft } from './services-feature.topics.ts';

/** A PNG of one pixel. */
const url =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==';

it('sends a request once all images are uploaded, and resumes after a failed upload without repeating one', async () => {
  const backend = await BackendProcess.open();
  onTestFinished(() => backend.close());
  await backend.put('services/repair', { name: 'Repair', description: 'Taps', createdAt: new Date() });
  const app = TestApp.start(backend);
  await app.signIn('+911000000007');

  const files = TestBed.inject(Files);
  const upload = files.upload.bind(files);
  vi.spyOn(files, 'upload')
    .mockImplementationOnce(upload)
    .mockRejectedValueOnce(new Error('Connection lost'));
  const draft: RequestDraft = {
    id: 'first',
    serviceId: 'repair',
    serviceName: 'Repair',
    response: 'The tap drips',
    responseAt: new Date(),
    status: 'Pending',
  };
  const submit = (outcome: 'Failure' | 'Success') =>
    app.request(`services-feature:submitResponse${outcome}`, 'services-feature:submitResponse', draft, [
      { url },
      { url },
      { url },
    ]);
  const listSent = async () =>
    (await app.request('services-feature:publishUserRequests', 'services-feature:getUserRequests'))[0];

  await submit('Failure');
  expect(await listSent()).toEqual([]);
  await submit('Success');
  expect(await listSent()).toMatchObject([{ status: 'Pending', attachments: [{}, {}, {}] }]);
  expect(await app.documents.list('serviceRequests')).toHaveLength(1);
});

it('keeps the banner of a service, and what others have edited, when an upload fails', async () => {
  const backend = await BackendProcess.open();
  onTestFinished(() => backend.close());
  const app = TestApp.start(backend);
  await app.signIn('+911000000001');
  const read = () => app.documents.read('services/knives-sharpened');
  const before = (await read())!;
  expect(before.banner?.url).toBeTruthy();

  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  vi.spyOn(TestBed.inject(Files), 'upload').mockRejectedValueOnce(new Error('Connection lost'));
  const request = ['services-feature:saveService', { name: 'Knives' }, { url }, before.id] as const;
  await app.request('requestFailed', ...request);
  expect(await read()).toEqual({ ...before, name: 'Knives' });

  await app.request('services-feature:saveServiceSuccess', ...request);
  expect((await read())!.banner?.url).not.toBe(before.banner?.url);
});
