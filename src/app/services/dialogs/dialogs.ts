import { inject, Service } from '@angular/core';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { NativeApp } from '#app/platform/device/native-app';
import { AlertController, LoadingController, NavController, ToastController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import type { StatelessPath } from '#app/platform/navigation/page-navigation';
import { presentOverlay } from '#app/platform/navigation/present-overlay';
import { type DialogOptions, type DialogTone, toAlertOptions } from './dialog-options.ts';

type AlertResult = Awaited<ReturnType<HTMLIonAlertElement['onDidDismiss']>>;

interface ConfirmOptions extends Pick<DialogOptions, 'header' | 'subHeader' | 'tone'> {
  /** Text of the button that confirms. */
  confirm?: string;
  /** Text of the other button. Defaults to "Cancel" next to a `confirm` text. */
  cancel?: string;
  /** For an action that cannot be undone. */
  isDestructive?: boolean;
}

/** How long a task can take before the loading indicator becomes visible. */
const LOADING_DELAY_MS = 400;

/** Shows alerts, confirmations, toasts and loading indicators. */
@Service()
export class Dialogs {
  /** The indicator of the last `presentLoading` call. */
  loading: HTMLIonLoadingElement | undefined;
  /** Set while an indicator is open or opening. */
  private loadingOpened: Promise<HTMLIonLoadingElement> | undefined;
  private loadingTimeout: ReturnType<typeof setTimeout> | undefined;
  /** The open and opening alerts that can only exit the app, by message. */
  private readonly exitAlerts = new Map<string, Promise<HTMLIonAlertElement | undefined>>();
  /** Keys of the overlays that are being opened. */
  private readonly pendingOverlays = new Set<string>();

  private readonly alerts = inject(AlertController);
  private readonly app = inject(NativeApp);
  private readonly connectivity = inject(Connectivity);
  private readonly labels = inject(LabelService);
  private readonly loadingController = inject(LoadingController);
  private readonly navigation = inject(NavController);
  private readonly toasts = inject(ToastController);

  /** OK navigates to `route` as the new root; a tap on the backdrop does not. */
  async presentAlert(message: string, route?: StatelessPath, tone?: DialogTone): Promise<void> {
    const navigate = () => {
      if (route) void this.navigation.navigateRoot(route);
    };
    await this.showAlert({
      message,
      tone,
      buttons: [{ text: this.labels.labels.SHARED.ok, handler: navigate }],
    });
  }

  /**
   * Asks a question with the buttons "No" and "Yes", or those of `options`. Returns true if the user confirms;
   * false if they decline or dismiss the dialog.
   */
  async presentAlertConfirm(message: string, options: ConfirmOptions = {}): Promise<boolean> {
    const { SHARED } = this.labels.labels;
    const { confirm, cancel = confirm ? SHARED.cancel : SHARED.no, isDestructive, ...texts } = options;
    const confirmRole = isDestructive ? 'destructive' : 'confirm';
    const buttons = [
      { text: cancel, role: 'cancel', cssClass: 'secondary' },
      { text: confirm ?? SHARED.yes, role: confirmRole },
    ];
    return (await this.presentDialog({ ...texts, message, buttons })).role === confirmRole;
  }

  /** Shows an alert with custom buttons or inputs. Resolves on dismissal with the button role and input values. */
  async presentDialog(options: DialogOptions): Promise<AlertResult> {
    const alert = await this.showAlert(options);
    return alert ? alert.onDidDismiss() : {};
  }

  /**
   * Shows an alert whose only action exits the app. It stays open on platforms where an app cannot exit, so it is opened
   * only once.
   */
  async exitAppAlert(message: string): Promise<void> {
    if (this.exitAlerts.has(message)) return;
    const exit = () => {
      void this.app.exit();
      return false;
    };
    const buttons = [{ text: this.labels.labels.SHARED.exit_app, handler: exit }];
    const opened = this.showAlert({ message, backdropDismiss: false, buttons });
    this.exitAlerts.set(message, opened);
    void opened.then(alert => alert?.onDidDismiss()).finally(() => this.exitAlerts.delete(message));
    await opened;
  }

  /** Closes the exit alerts with these messages, also one that is still opening. */
  async closeExitAlerts(...messages: readonly string[]): Promise<void> {
    for (const message of messages) await (await this.exitAlerts.get(message))?.dismiss();
  }

  /**
   * Blocks taps until `dismissLoading` or the next dialog. Set `duration`, in milliseconds, only for a task that may never
   * end: a slow save is not a failed one. An open indicator is kept, so that consecutive steps do not flicker, and takes
   * over the new text and duration.
   */
  async presentLoading(duration = 0, message = this.labels.labels.SHARED.please_wait): Promise<void> {
    clearTimeout(this.loadingTimeout);
    if (duration) this.loadingTimeout = setTimeout(() => void this.dismissLoading(), duration);
    this.loadingOpened ??= this.openLoading(message);
    this.loading = await this.loadingOpened;
    this.loading.message = message;
  }

  async dismissLoading(): Promise<void> {
    clearTimeout(this.loadingTimeout);
    const opened = this.loadingOpened;
    this.loadingOpened = undefined;
    await (await opened)?.dismiss(); // an indicator cannot be dismissed while it is opening
  }

  /** Shows the outcome of a task. */
  presentResult(message: string, tone?: DialogTone): Promise<void> {
    return this.presentAlert(message, undefined, tone);
  }

  /** Like `presentResult`, but resolves once the user has closed the dialog, so that the screen can close too. */
  async presentFinalResult(message: string, tone: DialogTone): Promise<void> {
    const buttons = [this.labels.labels.SHARED.ok];
    await this.presentDialog({ message, tone, backdropDismiss: false, buttons });
  }

  /** Dismisses the loading indicator, and confirms a plain success with a toast. */
  async presentSuccess(message: string): Promise<void> {
    await this.dismissLoading();
    await this.presentToast(message, 2000, 'above-footer');
  }

  /**
   * Pass the error of a request that changes something: it may have worked although its response was lost. `message` is shown
   * unless the connection was the reason.
   */
  presentFailure(error?: unknown, message = this.labels.labels.SHARED.some_issue_msg): Promise<void> {
    const reason = this.connectivity.explainFailure(error);
    const tone = reason === 'not_answered' ? 'warning' : 'failure';
    return this.presentResult(reason ? this.labels.labels.SHARED[reason] : message, tone);
  }

  async presentToast(message: string, duration = 2000, cssClass = ''): Promise<void> {
    const toast = await this.toasts.create({ message, duration, cssClass });
    await toast.present();
  }

  /**
   * Opens one overlay per key: repeated taps can each get here after an asynchronous step. Dismisses the loading
   * indicator, which would cover the overlay.
   */
  async showOnce<Overlay extends { present(): Promise<void> }>(
    key: string,
    create: () => Promise<Overlay>,
  ): Promise<Overlay | undefined> {
    if (this.pendingOverlays.has(key)) return undefined;
    this.pendingOverlays.add(key);
    try {
      return await presentOverlay(this.dismissLoading().then(create));
    } finally {
      this.pendingOverlays.delete(key);
    }
  }

  private showAlert(options: DialogOptions): Promise<HTMLIonAlertElement | undefined> {
    return this.showOnce(JSON.stringify([options.header, options.message]), () =>
      this.alerts.create(toAlertOptions(options)),
    );
  }

  /** Opens an indicator that is invisible at first, because most tasks end before one would be of use. */
  private openLoading(message: string): Promise<HTMLIonLoadingElement> {
    const options = { message, cssClass: 'loading-invisible', animated: false };
    const opened = presentOverlay(this.loadingController.create(options)).then(loading => {
      setTimeout(() => {
        loading.classList.remove('loading-invisible');
        loading.animated = true; // fade out
      }, LOADING_DELAY_MS);
      // A sign-out closes all overlays.
      void loading.onDidDismiss().then(() => {
        if (this.loadingOpened === opened) this.loadingOpened = undefined;
      });
      return loading;
    });
    return opened;
  }
}
