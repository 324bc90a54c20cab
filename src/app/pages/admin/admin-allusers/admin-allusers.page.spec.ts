import { newUser } from '#domain/user/new-user';
import { openScreen } from '#app/pages/testing/open-screen';
import type { UserEntry } from '#app/services/user/user-lists.topics';
import AdminAllusersPage from './admin-allusers.page.ts';

const entry = (name: string): UserEntry => ({
  id: name,
  data: newUser({ name, email: '', phoneNo: '+911000000005', loginMode: 'otp' }, new Date()),
});

async function open() {
  const screen = await openScreen(AdminAllusersPage, { stored: { userRole: 'admin' } });
  const names = () => [...screen.page.querySelectorAll('.name')].map(name => name.textContent.trim());
  return { screen, names };
}

it('shows users who join after the list was empty', async () => {
  const { screen, names } = await open();
  await screen.emit('user:noUsers');
  expect(screen.page.textContent).toContain('ADMIN_ALLUSERS.no_users');
  await screen.emit('user:publishUsersForAdminUsers', [entry('Asha')]);
  expect(names()).toEqual(['Asha']);
});

it("adds the server's matches to those among the loaded users, and ignores a late response", async () => {
  const { screen, names } = await open();
  await screen.emit('user:publishUsersForAdminUsers', ['Asha Menon', 'Bo', 'Mena'].map(entry));
  await screen.type('ion-searchbar', 'MEN');
  expect(names()).toEqual(['Asha Menon', 'Mena']);
  await vi.waitFor(
    () => expect(screen.published).toHaveBeenCalledWith('user:searchUsers', 'user', 'MEN', 20),
    5000,
  );

  await screen.emit('user:publishFoundUsers', ['Mena', 'Mendez'].map(entry), 'user', 'MEN');
  await screen.emit('user:publishFoundUsers', [entry('Meera')], 'user', 'ME');
  expect(names()).toEqual(['Asha Menon', 'Mena', 'Mendez']);
});

it.each(['user:getUsersForAdminUsers', 'user:loadMoreUsersForAdminUsers'] as const)(
  'repeats %s below the loaded users after it failed, and shows that it loads',
  async request => {
    const { screen } = await open();
    await screen.emit('user:publishUsersForAdminUsers', [entry('Asha')]);
    await screen.emit('requestFailed', request);
    screen.published.mockClear();
    await screen.press('app-load-more ion-button');
    expect(screen.published).toHaveBeenCalledWith(request);
    expect(screen.page.querySelector('app-load-more .retrying ion-spinner')).not.toBeNull();
  },
);
