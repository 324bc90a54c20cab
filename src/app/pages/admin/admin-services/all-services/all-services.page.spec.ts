/*
 * Tests the switch that shows or hides the services, by driving the page through bus messages. The
 * first test covers reading the state: no switch before it is known, a button that asks again
 * after a failed request, then the switch. The second covers saving, with one answer that can fail
 * or succeed.
 */
import { openScreen } from '../../../testing/open-screen.ts';
import AllServicesPage from './all-services.page.ts';

it('shows the switch of a feature only once its state is known, and can ask for it again', async () => {
  const { emit, find, press, published } = await openScreen(AllServicesPage);
  await emit('services-feature:publishAllServices', []);
  expect(find('ion-toggle')).toBeNull();
  await emit('requestFailed', 'services-feature:getServicesActiveStatus');
  // Forgets the requests made while the page loaded, so that the check below counts only the one
  // from the button.
  published.mockClear();
  await press('app-instant-switch ion-button');
  expect(published).toHaveBeenCalledExactlyOnceWith('services-feature:getServicesActiveStatus');
  await emit('services-feature:publishServicesActiveStatus', { isActive: true });
  expect(find<HTMLIonToggleElement>('ion-toggle').checked).toBe(true);
});

it('sets the switch back if saving fails, and otherwise follows what others save later', async () => {
  const { answer, emit, find, settled } = await openScreen(AllServicesPage);
  await emit('services-feature:publishAllServices', []);
  await emit('services-feature:publishServicesActiveStatus', { isActive: false });
  const toggle = find<HTMLIonToggleElement>('ion-toggle');
  const switchOn = async () => {
    toggle.dispatchEvent(new CustomEvent('ionChange', { detail: { checked: true } }));
    await settled();
  };
  let isOffline = true;

  await switchOn();
  // Nothing has answered the save yet, so the switch already shows the new state but is locked.
  expect(toggle).toMatchObject({ checked: true, disabled: true });
  answer('services-feature:changeServiceStatus', () => {
    if (isOffline) throw new Error('offline');
  });
  await settled();
  expect(toggle).toMatchObject({ checked: false, disabled: false });

  // The answer above reads this variable each time it is called, so the next save succeeds without
  // a new answer.
  isOffline = false;
  await switchOn();
  expect(toggle).toMatchObject({ checked: true, disabled: false });
  await emit('services-feature:publishServicesActiveStatus', { isActive: false });
  expect(toggle.checked).toBe(false);
});
