import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { Bus } from '#app/bus/bus';
import { TestApp } from '../testing/test-app.ts';

let backend: BackendProcess;
let app: TestApp;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(async () => {
  app = TestApp.start(backend);
  await app.signIn('+911000000001');
});

it('publishes the active variant types, and again when they change', async () => {
  const types = (isColorOn: boolean) =>
    backend.put('variants/types', {
      attributes: [
        { type: 'size', active: true },
        { type: 'colour', active: isColorOn },
        { type: 'weight', active: true },
      ],
    });
  await types(false);
  const published: string[] = [];
  TestBed.inject(Bus).on('variants:publishVariantsTypeData', types =>
    published.push(types.map(({ type }) => type).join(' ')),
  );
  await app.request('variants:publishVariantsTypeData', 'variants:getVariantsTypeData');
  await app.request('variants:publishVariantsTypeData', 'variants:getVariantsTypeData');
  await types(true);
  await vi.waitFor(() => expect(published).toEqual(['size weight', 'size weight', 'size colour weight']));
});

it('deletes a color from the library and returns its row index', async () => {
  const colors = async () => {
    const [found] = await app.request('variants:publishAllColors', 'variants:getAllColors');
    return found.map(({ name }) => name);
  };
  const [first, second, third, ...others] = await colors();
  const [index] = await app.request(
    'variants:deleteColorSuccess',
    'variants:deleteColor',
    third!.toLowerCase(),
    2,
  );
  expect(index).toBe(2);
  expect(await colors()).toEqual([first, second, ...others]);
});
