import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { Bus } from '#app/bus/bus';
import { TestApp } from '../testing/test-app.ts';

let shop: BackendProcess;
let phone: TestApp;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(async () => {
  localStorage.clear();
  phone = TestApp.start(shop);
  await phone.signIn('+911000000001');
});

it('offers the types that are on, and follows their switches', async () => {
  const types = (isColorOn: boolean) =>
    shop.put('variants/types', {
      attributes: [
        { type: 'size', active: true },
        { type: 'colour', active: isColorOn },
        { type: 'weight', active: true },
      ],
    });
  await types(false);
  const told: string[] = [];
  TestBed.inject(Bus).on('variants:publishVariantsTypeData', types =>
    told.push(types.map(({ type }) => type).join(' ')),
  );
  await phone.ask('variants:publishVariantsTypeData', 'variants:getVariantsTypeData');
  await phone.ask('variants:publishVariantsTypeData', 'variants:getVariantsTypeData');
  await types(true);
  await vi.waitFor(() => expect(told).toEqual(['size weight', 'size weight', 'size colour weight']));
});

it('takes a colour out of the library, and says which row it was', async () => {
  const colors = async () => {
    const [found] = await phone.ask('variants:publishAllColors', 'variants:getAllColors');
    return found.map(({ name }) => name);
  };
  const [first, second, third, ...others] = await colors();
  const [index] = await phone.ask(
    'variants:deleteColorSuccess',
    'variants:deleteColor',
    third!.toLowerCase(),
    2,
  );
  expect(index).toBe(2);
  expect(await colors()).toEqual([first, second, ...others]);
});
