import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { UnansweredError } from '#app/platform/cloud/unanswered-error';
import { NativeApp } from '#app/platform/device/native-app';
import { type AlertButton, AlertController, type AlertOptions, LoadingController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from './dialogs.ts';

/** Every label resolves to its own key: `SHARED.ok` is "ok". */
const echo = new Proxy({}, { get: (_, key) => key });
const alerts = { create: vi.fn() };
const nativeApp = { exit: vi.fn() };

function setUp(): Dialogs {
  TestBed.configureTestingModule({
    providers: [
      { provide: AlertController, useValue: alerts },
      { provide: LabelService, useValue: { labels: { SHARED: echo } } },
      { provide: NativeApp, useValue: nativeApp },
    ],
  });
  return TestBed.inject(Dialogs);
}

const shownAlerts = () => alerts.create.mock.calls.map(([options]) => options as AlertOptions);
const dismissWith = (role: string) =>
  alerts.create.mockResolvedValue({ present: async () => undefined, onDidDismiss: async () => ({ role }) });

beforeEach(() => {
  vi.resetAllMocks();
  dismissWith('backdrop');
});

describe('the loading indicator', () => {
  let indicators: HTMLIonLoadingElement[];
  let dialogs: Dialogs;

  beforeEach(() => {
    vi.useFakeTimers();
    dialogs = setUp();
    indicators = [];
    vi.spyOn(TestBed.inject(LoadingController), 'create').mockImplementation(async options => {
      let close: () => void;
      const closed = new Promise<void>(resolve => (close = resolve));
      const element = Object.assign(document.createElement('div'), {
        present: async () => document.body.append(element),
        dismiss: async () => (element.remove(), close()),
        onDidDismiss: () => closed,
      });
      element.className = String(options?.cssClass);
      indicators.push(element as never);
      return element as never;
    });
  });
  afterEach(() => vi.useRealTimers());

  const isVisible = () => indicators[0].isConnected && !indicators[0].classList.contains('loading-invisible');

  it('blocks the screen at once, but becomes visible only if the task takes longer', async () => {
    await dialogs.presentLoading();
    await vi.advanceTimersByTimeAsync(399);
    expect([indicators[0].isConnected, isVisible()]).toEqual([true, false]);
    await vi.advanceTimersByTimeAsync(1);
    expect(isVisible()).toBe(true);
  });

  it('stays open during consecutive steps, with the last text and duration', async () => {
    await dialogs.presentLoading(1000, 'Checking');
    await vi.advanceTimersByTimeAsync(900);
    await dialogs.presentLoading(1000, 'Ordering');
    await vi.advanceTimersByTimeAsync(900);
    expect(indicators).toMatchObject([{ isConnected: true, message: 'Ordering' }]);
    await vi.advanceTimersByTimeAsync(100);
    expect(indicators[0].isConnected).toBe(false);
  });

  it('is dismissed by an alert, even while it is still opening', async () => {
    void dialogs.presentLoading();
    await dialogs.presentFailure();
    expect(indicators).toMatchObject([{ isConnected: false }]);
    expect(shownAlerts()).toMatchObject([{ message: 'some_issue_msg' }]);
  });

  it('opens again after a sign-out has closed it', async () => {
    await dialogs.presentLoading();
    await indicators[0].dismiss();
    await dialogs.presentLoading();
    expect(indicators).toMatchObject([{ isConnected: false }, { isConnected: true }]);
    await dialogs.dismissLoading();
  });
});

it('opens the exit alert once, and keeps it open where the app cannot exit', async () => {
  const dialogs = setUp();
  alerts.create.mockResolvedValue({
    present: async () => undefined,
    onDidDismiss: () => new Promise(() => {}),
  });
  for (let i = 0; i < 2; i++) await dialogs.exitAppAlert('Sorry');
  expect(alerts.create).toHaveBeenCalledTimes(1);
  const [{ backdropDismiss, buttons }] = shownAlerts();
  expect(backdropDismiss).toBe(false);
  expect((buttons as AlertButton[])[0].handler?.(undefined)).toBe(false);
  expect(nativeApp.exit).toHaveBeenCalled();
});

it.each([
  [{}, ['no', 'yes'], 'question', 'confirm'],
  [{ confirm: 'Finish' }, ['cancel', 'Finish'], 'question', 'confirm'],
  [{ confirm: 'Delete', isDestructive: true }, ['cancel', 'Delete'], 'warning', 'destructive'],
  [{ cancel: 'Keep', confirm: 'Replace' }, ['Keep', 'Replace'], 'question', 'confirm'],
])('a confirmation with %o has the buttons %o', async (options, texts, tone, confirmRole) => {
  const dialogs = setUp();
  for (const role of [confirmRole, 'cancel', 'backdrop']) {
    dismissWith(role);
    expect(await dialogs.presentAlertConfirm('Sure?', options)).toBe(role === confirmRole);
  }
  const [{ buttons, cssClass }] = shownAlerts();
  expect(buttons).toMatchObject([
    { text: texts[0], role: 'cancel' },
    { text: texts[1], role: confirmRole },
  ]);
  expect(cssClass).toContain(`dialog-${tone}`);
});

it.each([
  ['was refused', new ApiError('denied'), false, 'some_issue_msg'],
  ['was never sent', new ApiError('unavailable'), true, 'offline'],
  ['may have worked', new UnansweredError(), false, 'not_answered'],
  ['may have worked, and there is no connection', new UnansweredError(), true, 'not_answered'],
])('explains a request that %s', async (_, error, isOffline, message) => {
  const dialogs = setUp();
  TestBed.inject(Connectivity).isOffline.set(isOffline);
  await dialogs.presentFailure(error);
  expect(shownAlerts()).toMatchObject([{ message }]);
});
