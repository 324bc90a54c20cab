import { TestBed } from '@angular/core/testing';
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

it('dismisses a loading indicator that is still opening', async () => {
  const dialogs = setUp();
  const shown: string[] = [];
  const loading = { present: async () => shown.push('waiting'), dismiss: async () => shown.push('over') };
  vi.spyOn(TestBed.inject(LoadingController), 'create').mockResolvedValue(loading as never);
  void dialogs.presentLoading();
  await dialogs.presentFailure();
  expect(shown).toEqual(['waiting', 'over']);
  expect(shownAlerts()).toMatchObject([{ message: 'some_issue_msg' }]);
});

it('keeps the exit alert open where the app cannot exit', async () => {
  await setUp().exitAppAlert('Sorry');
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
