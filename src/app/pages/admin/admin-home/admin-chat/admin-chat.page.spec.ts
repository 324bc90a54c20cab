import { TestBed } from '@angular/core/testing';
import type { User } from '#domain/user/user';
import { openScreen } from '#app/pages/testing/open-screen';
import { Connectivity } from '#app/platform/cloud/connectivity';
import AdminChatPage from './admin-chat.page.ts';

it("reads the customer's record again if it could not be read", async () => {
  const screen = await openScreen(AdminChatPage, { state: { userId: 'asha' } });
  await screen.emit('requestFailed', 'user:getUserDetails', 'unavailable');
  expect(screen.find('[heading]')).toBeNull();

  const { isOffline } = TestBed.inject(Connectivity);
  isOffline.set(true);
  await screen.settled();
  screen.published.mockClear();
  isOffline.set(false);
  await screen.settled();
  expect(screen.published).toHaveBeenCalledWith('user:getUserDetails', 'event', 'asha');

  await screen.emit('user:publishUserDetails', { id: 'asha', name: 'Asha Menon' } as User & { id: string });
  expect(screen.find('[heading]').textContent).toContain('Asha Menon');
});
