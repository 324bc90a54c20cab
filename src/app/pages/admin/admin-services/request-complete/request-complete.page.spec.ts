/*
 * Opens the page with a stored role and a request in the navigation state, and uses the footer as
 * the sign that the request can be completed: only for an admin, and only while it is pending.
 */
import type { Role } from '#domain/user/role';
import { openScreen } from '../../../testing/open-screen.ts';
import RequestCompletePage from './request-complete.page.ts';

it.each<[Role, string, boolean]>([
  ['admin', 'Pending', true],
  ['admin', 'Completed', false],
  ['manager', 'Pending', false],
])(
  'shows the sender to the role %s, and checks who can complete a %s request',
  async (userRole, status, canComplete) => {
    const requestData = { id: '1', serviceName: 'Repair', userName: 'Asha', responseAt: new Date(), status };
    const { find } = await openScreen(RequestCompletePage, { stored: { userRole }, state: { requestData } });
    // The sender appears some time after the page opens, so the footer is checked only after this.
    await vi.waitFor(() => expect(find('.summary').textContent).toContain('Asha'));
    expect(find('ion-footer') !== null).toBe(canComplete);
  },
);
