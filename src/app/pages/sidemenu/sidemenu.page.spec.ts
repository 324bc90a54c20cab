import { openScreen } from '../testing/open-screen.ts';
import SidemenuPage from './sidemenu.page.ts';

it('shows the entries of a role that the user has got since the last visit, also in the open menu', async () => {
  const { emit, find, page, settled } = await openScreen(SidemenuPage, {
    stored: { uid: 'meera', userRole: 'user', menuFeatures: {} },
  });
  find('ion-menu').dispatchEvent(new CustomEvent('ionWillOpen'));
  await settled();
  const entriesOf = (role: string) => page.textContent.includes(role === 'user' ? 'my_orders' : 'filters');
  expect(['user', 'admin'].map(entriesOf)).toEqual([true, false]);
  localStorage.setItem('CapacitorStorage.userRole', '"admin"');
  await emit('auth:roleOnAuthState', 'admin');
  expect(['user', 'admin'].map(entriesOf)).toEqual([false, true]);
});
