/*
 * Checks that the page replaces the request it was opened with by the one its watch reports. The
 * page starts from the pending copy in the navigation state. The test then calls the update
 * callback given to the fake Documents by hand and reads the status label again.
 */
import type { WithId } from '#domain/cloud/values';
import type { ServiceRequest } from '#domain/service/service-request';
import { openScreen } from '#app/pages/testing/open-screen';
import { Documents } from '#app/platform/cloud/documents';
import RequestDetailsPage from './request-details.page.ts';

it('shows that staff have completed the request while the page is open', async () => {
  const requestData: Partial<WithId<ServiceRequest>> = {
    id: 'tap',
    status: 'Pending',
    responseAt: new Date(),
  };
  const watchOne = vi.fn((_path: string, _onUpdate: (request: typeof requestData) => void) => ({
    stop: () => {},
  }));
  const { page, find, settled } = await openScreen(RequestDetailsPage, {
    state: { requestData },
    stored: { userRole: 'user' },
    providers: [{ provide: Documents, useValue: { watchOne } }],
  });
  const status = () => find('app-request-status').textContent.trim();
  expect(status()).toBe('SERVICE_REQUESTS.pending');

  page.dispatchEvent(new Event('ionViewWillEnter'));
  // The first recorded watch supplies both the document path, built from the id in the navigation
  // state, and the callback that stands for a server update.
  const [path, onUpdate] = watchOne.mock.calls[0]!;
  expect(path).toBe('serviceRequests/tap');
  onUpdate({ ...requestData, status: 'Completed' });
  await settled();
  expect(status()).toBe('SERVICE_REQUESTS.status_completed');
});
