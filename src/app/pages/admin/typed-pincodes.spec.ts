/*
 * Drives two admin pages through their rendered inputs and checks what they send to the bus when
 * the save button is pressed. The region page must turn one tags field into a list of numbers; the
 * delivery settings page must send nothing for a row that holds two pincodes.
 */
import { withDefaults } from '#domain/settings/read-settings';
import { openScreen } from '../testing/open-screen.ts';
import DeliverySettingsPage from './delivery-settings/delivery-settings.page.ts';
import AddRegionPage from './multi-regions/add-region/add-region.page.ts';

it('stores each pincode of a typed list and of a pasted column', async () => {
  const screen = await openScreen(AddRegionPage);
  await screen.type('input[type=text]', 'North');
  const field = 'app-tags-field input';
  await screen.type(field, '8000');
  // The text ends in a line break, which must not add an empty pincode. A plain Event has no
  // clipboardData, so it is assigned by hand.
  const clipboardData = { getData: () => '8001\r\n8002\r\n' };
  screen.find(field).dispatchEvent(Object.assign(new Event('paste'), { clipboardData }));
  await screen.type(field, '8003, 8004');
  await screen.press('.save');
  expect(screen.published).toHaveBeenLastCalledWith(
    'multi-region:saveRegion',
    expect.objectContaining({ pincodes: [8000, 8001, 8002, 8003, 8004] }),
    undefined,
  );
});

it('refuses a list of pincodes where each has its own cost', async () => {
  const screen = await openScreen(DeliverySettingsPage);
  const deliveryPincodes = [{ pincode: '8001', cost: '5' }];
  const settings = { ...withDefaults('features/delivery'), deliveryPincodes };
  await screen.emit('delivery-settings:publishDeliverySettingsData', settings);
  const field = 'app-repeater app-text-field input';
  // Both values go into the same row of one open screen: the refused list first, then the single
  // pincode, which proves that the form can still be saved after a refusal.
  for (const pincode of ['8001, 8002', '8002']) {
    await screen.type(field, pincode);
    await screen.press('.save');
    expect(screen.published.mock.lastCall?.[0] === 'delivery-settings:saveDeliverySettings').toBe(
      pincode === '8002',
    );
  }
});
