import { withDefaults } from '#domain/settings/read-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import { weekdays } from '#domain/time/weekdays';
import { openScreen } from '../../../testing/open-screen.ts';
import CreateSubscriptionPage from './create-subscription.page.ts';

const subscription = { isAllowed: true, dailyDiscount: 20, weeklyDiscount: 10, monthlyDiscount: 0 };
const inputs = {
  product: { id: 'milk', data: { prodName: 'Milk', prodDesc: '', prodPrice: 50, subscription } },
  subSettings: {
    isActive: true,
    isCashAllowed: true,
    dailyDeliveries: { min: 5, max: 6 },
    weeklyDeliveries: { min: 2, max: 4 },
    monthlyDeliveries: { min: 1, max: 3 },
  },
};

const LENGTH = 'div.row app-quantity-stepper';

it('keeps the length within the shop’s limits, and names the limit', async () => {
  const { press, find, notified } = await openScreen(CreateSubscriptionPage, { inputs });
  await press(`${LENGTH} button`);
  expect(find('.total b').textContent).toContain('200.00');
  expect(notified).toHaveBeenLastCalledWith('CREATE_SUBSCRIPTION.min_value_check');
  await press(`${LENGTH} .more`);
  await press(`${LENGTH} .more`);
  expect(find('.total b').textContent).toContain('240.00');
  expect(notified).toHaveBeenLastCalledWith('CREATE_SUBSCRIPTION.max_value_check');
});

it.each([
  ['those of the schedule', true, ['Monday', 'Friday']],
  ['all while the schedule is off', false, weekdays],
])('offers the weekdays on which the shop delivers: %s', async (_, isDeliverySchedule, offered) => {
  const { emit, find, page, settled } = await openScreen(CreateSubscriptionPage, { inputs });
  const delivery = { isDeliverySchedule, deliveryDays: ['Monday', 'Friday'] };
  await emit('delivery-settings:publishDeliverySettingsData', withDefaults('features/delivery', delivery));
  find('ion-segment').dispatchEvent(new CustomEvent('ionChange', { detail: { value: 'weekly' } }));
  await settled();
  expect([...page.querySelectorAll('.weekdays button')].map(day => day.textContent.trim())).toEqual(offered);
});

it('offers and counts the weekdays only once they are known, and keeps those that were switched off', async () => {
  const { emit, find, page, press, settled } = await openScreen(CreateSubscriptionPage, { inputs });
  find('ion-segment').dispatchEvent(new CustomEvent('ionChange', { detail: { value: 'weekly' } }));
  await settled();
  const total = () => find('.total b')?.textContent.trim();
  expect([page.querySelectorAll('.weekdays button').length, total()]).toEqual([0, undefined]);
  const publish = (deliveryDays: string[]) =>
    emit(
      'delivery-settings:publishDeliverySettingsData',
      withDefaults('features/delivery', { isDeliverySchedule: true, deliveryDays }),
    );
  await publish(['Monday', 'Wednesday', 'Friday']);
  expect(total()).toBe('$270.00');
  await press('.weekdays button');
  await publish(['Monday', 'Tuesday', 'Friday']);
  expect(total()).toBe('$90.00');
});

it('leads to the cart in a shop that does not deliver, because only its checkout offers pickup', async () => {
  const stored = { storeInfo: { storeAddress: { address: '21, Market Road' } } as StoreSettings };
  const { emit, page } = await openScreen(CreateSubscriptionPage, { inputs, stored });
  const countButtons = () => page.querySelectorAll('.actions ion-button').length;
  expect(countButtons()).toBe(2);
  const delivery = { isStorePickup: true, isStoreDelivery: { isActive: false, estimatedTime: '' } };
  await emit('delivery-settings:publishDeliverySettingsData', withDefaults('features/delivery', delivery));
  expect(countButtons()).toBe(1);
});
