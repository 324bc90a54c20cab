import { ApiError } from '#domain/cloud/api-error';
import { openScreen } from '#app/pages/testing/open-screen';
import { Documents } from '#app/platform/cloud/documents';
import { NavController } from '#app/platform/ionic';
import { ErrorLog } from '#app/platform/log/error-log';
import { ShopConnections } from '#app/services/shared/shop-connections';
import PickupNavigationPage from './pickup-navigation.page.ts';

it.each([
  ['explains that the job was cancelled, and returns to the list', 'denied', 'status_conflict_msg', 1],
  ['stays for another attempt without a connection', 'unavailable', 'some_issue_msg', 0],
] as const)('%s', async (_, code, message, returns) => {
  const navigateBack = vi.fn();
  const update = vi.fn().mockRejectedValue(new ApiError(code));
  const { find, notified, press } = await openScreen(PickupNavigationPage, {
    state: { order: { id: 'job' } },
    providers: [
      { provide: Documents, useValue: { update } },
      { provide: ErrorLog, useValue: { log: vi.fn() } },
      { provide: NavController, useValue: { navigateBack } },
      { provide: ShopConnections, useValue: { load: async () => {}, hasMap: () => false } },
    ],
  });
  await press('ion-footer ion-button');
  expect(update).toHaveBeenCalledWith('features/pickDrop/orders/job', { status: 'delivered' });
  expect(notified.mock.calls).toEqual([[message]]);
  expect(navigateBack).toHaveBeenCalledTimes(returns);
  expect(find<HTMLButtonElement>('ion-footer ion-button').disabled).toBe(returns > 0);
});
