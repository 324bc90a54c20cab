/*
 * Follows one edit of the settings from loading to the confirmed save. The form has to stay closed
 * until the third document arrives, and the save may contain only what was typed.
 */
import { withDefaults } from '#domain/settings/read-settings';
import { openScreen } from '../../testing/open-screen.ts';
import AdminSettingsPage from './admin-settings.page.ts';

it('waits for all three documents, and saves only the edited fields', async () => {
  const screen = await openScreen(AdminSettingsPage, { environment: { defaultCountryCode: '+971' } });
  await screen.emit('admin-settings:publishSettingsData', {
    storeName: 'Corner Shop',
    storePhone: '+971501234567',
    welcomeMsg: 'Hello',
    storeAddress: { address: '1, Market Road', city: 'Kochi' },
  });
  await screen.emit('admin-settings:publishAppData', withDefaults('settings/app'));
  expect(screen.find('input')).toBeNull();

  await screen.emit('admin-settings:publishInvoiceData', { shopLogo: '', signature: '' });
  // The stored number starts with the country code +971, which the form leaves out and the save
  // puts back.
  expect(screen.find<HTMLInputElement>('input[type=tel]').value).toBe('501234567');
  await screen.type('input[type=tel]', '507654321');
  await screen.type('textarea', '2, Market Road');
  // Keeps the save open until the test calls it, so that the moment before the confirmation can be
  // checked.
  let confirm!: () => void;
  screen.answer('admin-settings:saveSettingsData', () => new Promise<void>(resolve => (confirm = resolve)));
  await screen.press('.save');
  // The city was not edited, so the address holds one field. The invoice and app documents have no
  // changes and are sent as empty objects.
  expect(screen.published).toHaveBeenLastCalledWith(
    'admin-settings:saveSettingsData',
    { storePhone: '+971507654321', storeAddress: { address: '2, Market Road' } },
    {},
    {},
  );
  expect(screen.notified).not.toHaveBeenCalled();
  confirm();
  await screen.settled();
  expect(screen.notified).toHaveBeenCalledOnce();
});
