import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { TestApp } from '../testing/test-app.ts';
import { DeliverySettingsService } from './delivery-settings.service.ts';

let backend: BackendProcess;
beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

it('gives a custom delivery option the defaults of the standard delivery', async () => {
  await backend.put('features/delivery/custom/Evening', { defaultDeliveryAmt: 60, deliveryDays: null });
  await TestApp.start(backend).signIn('+911000000005');
  const options = await TestBed.inject(DeliverySettingsService).getCustomDelivery();
  expect(options?.find(({ id }) => id === 'Evening')).toMatchObject({
    defaultDeliveryAmt: '60',
    deliveryDays: [],
    isAllowAllPincodes: true,
    maxDaysOfDelivery: 14,
  });
});
