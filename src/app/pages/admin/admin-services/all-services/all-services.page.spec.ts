import { openScreen } from '../../../testing/open-screen.ts';
import AllServicesPage from './all-services.page.ts';

it('shows the switch of a feature only once its state is known, and can ask for it again', async () => {
  const { emit, find, press, published } = await openScreen(AllServicesPage);
  await emit('services-feature:publishAllServices', []);
  expect(find('ion-toggle')).toBeNull();
  await emit('requestFailed', 'services-feature:getServicesActiveStatus');
  published.mockClear();
  await press('app-instant-switch ion-button');
  expect(published).toHaveBeenCalledExactlyOnceWith('services-feature:getServicesActiveStatus');
  await emit('services-feature:publishServicesActiveStatus', { isActive: true });
  expect(find<HTMLIonToggleElement>('ion-toggle').checked).toBe(true);
});
