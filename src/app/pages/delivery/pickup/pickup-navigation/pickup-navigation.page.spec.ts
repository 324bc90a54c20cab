import { ApiError } from '#domain/cloud/api-error';
import type { PickDropOrder } from '#domain/pick-drop/pick-drop-order';
import { openScreen } from '#app/pages/testing/open-screen';
import { Documents } from '#app/platform/cloud/documents';
import { NavController } from '#app/platform/ionic';
import { ErrorLog } from '#app/platform/log/error-log';
import { ShopConnections } from '#app/services/shared/shop-connections';
import PickupNavigationPage from './pickup-navigation.page.ts';

type Job = Partial<PickDropOrder> | undefined;

async function open(update = vi.fn(), stored?: Job) {
  const navigateBack = vi.fn();
  let change!: (job: Job) => void;
  const watchOne = (_: string, onUpdate: typeof change) => {
    change = onUpdate;
    return { stop: () => {} };
  };
  const screen = await openScreen(PickupNavigationPage, {
    state: { order: { id: 'job', status: 'pending' } },
    providers: [
      { provide: Documents, useValue: { read: async () => stored, update, watchOne } },
      { provide: ErrorLog, useValue: { log: vi.fn() } },
      { provide: NavController, useValue: { navigateBack } },
      { provide: ShopConnections, useValue: { load: async () => {}, hasMap: () => false } },
    ],
  });
  screen.page.dispatchEvent(new Event('ionViewWillEnter'));
  change({ status: 'picked' });
  return { ...screen, change, navigateBack };
}

it.each([
  ['explains that the job was cancelled, and returns to the list', 'denied', 'status_conflict_msg', 1],
  ['stays for another attempt without a connection', 'unavailable', 'some_issue_msg', 0],
] as const)('%s', async (_, code, message, returns) => {
  const update = vi.fn().mockRejectedValue(new ApiError(code));
  const { find, navigateBack, notified, press } = await open(update);
  await press('ion-footer ion-button');
  expect(update).toHaveBeenCalledWith('features/pickDrop/orders/job', { status: 'delivered' });
  expect(notified.mock.calls).toEqual([[message]]);
  expect(navigateBack).toHaveBeenCalledTimes(returns);
  expect(find<HTMLButtonElement>('ion-footer ion-button').disabled).toBe(returns > 0);
});

it.each<[what: string, job: Job, message: string]>([
  ['is cancelled', { status: 'cancelled' }, 'order_is_cancelled'],
  ['is given to another agent', undefined, 'status_conflict_msg'],
])('tells the agent on the way that the job %s', async (_, job, message) => {
  const { change, navigateBack, notified, settled } = await open();
  expect(notified).not.toHaveBeenCalled();
  change(job);
  change(job);
  await settled();
  expect(notified.mock.calls).toEqual([[message]]);
  expect(navigateBack).toHaveBeenCalledOnce();
});

it('does not take its own delivery for a conflict', async () => {
  const screen = await open(vi.fn(async () => screen.change({ status: 'delivered' })));
  await screen.press('ion-footer ion-button');
  expect(screen.notified).not.toHaveBeenCalled();
  expect(screen.navigateBack).toHaveBeenCalledOnce();
});

it('does not take its own delivery for a conflict after the answer was lost', async () => {
  const screen = await open(vi.fn().mockRejectedValue(new ApiError('unavailable')));
  await screen.press('ion-footer ion-button');
  screen.change({ status: 'delivered' });
  await screen.settled();
  expect(screen.notified.mock.calls).toEqual([['some_issue_msg']]);
  expect(screen.navigateBack).toHaveBeenCalledOnce();
});

it('reports its delivery as saved if a second attempt finds it stored', async () => {
  const update = vi
    .fn()
    .mockRejectedValueOnce(new ApiError('unavailable'))
    .mockRejectedValueOnce(new ApiError('denied'));
  const screen = await open(update, { status: 'delivered' });
  await screen.press('ion-footer ion-button');
  await screen.press('ion-footer ion-button');
  expect(screen.notified.mock.calls).toEqual([['some_issue_msg']]);
  expect(screen.navigateBack).toHaveBeenCalledOnce();
});
