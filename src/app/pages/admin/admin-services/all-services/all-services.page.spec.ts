import { openScreen } from '../../../testing/open-screen.ts';
import AllServicesPage from './all-services.page.ts';

it('cannot change a feature before its state is known', async () => {
  const { emit, find } = await openScreen(AllServicesPage);
  const state = () => {
    const { checked, disabled } = find('ion-toggle') as HTMLIonToggleElement;
    return { checked, disabled };
  };
  await emit('services-feature:publishAllServices', []);
  expect(state()).toEqual({ checked: false, disabled: true });
  await emit('services-feature:publishServicesActiveStatus', { isActive: true });
  expect(state()).toEqual({ checked: true, disabled: false });
});
