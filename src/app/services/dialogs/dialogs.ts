import { inject, Service } from '@angular/core';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { NativeApp } from '#app/platform/device/native-app';
import {
  ActionSheetController,
  type ActionSheetOptions,
  AlertController,
  LoadingController,
  type LoadingOptions,
  NavController,
  ToastController,
} from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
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

/** Shows alerts, confirmations, action sheets, toasts and loading indicators. */
@Service()
export class Dialogs {
  /** The indicator opened by the last `presentLoading` call. */
  loading: HTMLIonLoadingElement | undefined;
  private loadingShown: Promise<void> | undefined;
  /** Keys of the overlays that are being opened. */
  private readonly pendingOverlays = new Set<string>();

  private readonly actionSheets = inject(ActionSheetController);
  private readonly alerts = inject(AlertController);
  private readonly app = inject(NativeApp);
  private readonly connectivity = inject(Connectivity);
  private readonly labels = inject(LabelService);
  private readonly loadingController = inject(LoadingController);
  private readonly navigation = inject(NavController);
  private readonly toasts = inject(ToastController);

  /** OK navigates to `route` as the new root; a tap on the backdrop does not. */
  async presentAlert(message: string, route?: string, tone?: DialogTone): Promise<void> {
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

  /** Shows an alert whose only action exits the app. It stays open on platforms where an app cannot exit. */
  async exitAppAlert(message: string): Promise<void> {
    const exit = () => {
      void this.app.exit();
      return false;
    };
    const buttons = [{ text: this.labels.labels.SHARED.exit_app, handler: exit }];
    await this.showAlert({ message, backdropDismiss: false, buttons });
  }

  async presentActionSheet(options: ActionSheetOptions): Promise<void> {
    await this.showOnce(options.header ?? '', () => this.actionSheets.create(options));
  }

  presentLoading(duration = 5000, message = this.labels.labels.SHARED.please_wait): Promise<void> {
    this.loadingShown = this.replaceLoading({ duration, message });
    return this.loadingShown;
  }

  /** Dismisses the indicator opened by `presentLoading`. */
  async dismissLoading(): Promise<void> {
    await this.loadingShown; // an indicator cannot be dismissed while it is opening
    await this.loading?.dismiss();
  }

  /** Dismisses the loading indicator and shows `message`. */
  async presentResult(message: string, tone?: DialogTone): Promise<void> {
    await this.dismissLoading();
    await this.presentAlert(message, undefined, tone);
  }

  /** Like `presentResult`, but resolves once the user has closed the dialog, so that the screen can close too. */
  async presentFinalResult(message: string, tone: DialogTone): Promise<void> {
    await this.dismissLoading();
    const buttons = [this.labels.labels.SHARED.ok];
    await this.presentDialog({ message, tone, backdropDismiss: false, buttons });
  }

  /** Dismisses the loading indicator and confirms a plain success with a toast. */
  async presentSuccess(message: string): Promise<void> {
    await this.dismissLoading();
    await this.presentToast(message, 2000, 'above-footer');
  }

  presentFailure(): Promise<void> {
    const { offline, some_issue_msg } = this.labels.labels.SHARED;
    return this.presentResult(this.connectivity.isOffline() ? offline : some_issue_msg, 'failure');
  }

  async presentToast(message: string, duration = 2000, cssClass = ''): Promise<void> {
    const toast = await this.toasts.create({ message, duration, cssClass });
    await toast.present();
  }

  private showAlert(options: DialogOptions): Promise<HTMLIonAlertElement | undefined> {
    return this.showOnce(JSON.stringify([options.header, options.message]), () =>
      this.alerts.create(toAlertOptions(options)),
    );
  }

  /** Opens one overlay per key: repeated taps can each get here after an asynchronous step. */
  private async showOnce<Overlay extends { present(): Promise<void> }>(
    key: string,
    create: () => Promise<Overlay>,
  ): Promise<Overlay | undefined> {
    if (this.pendingOverlays.has(key)) return undefined;
    this.pendingOverlays.add(key);
    try {
      return await presentOverlay(create());
    } finally {
      this.pendingOverlays.delete(key);
    }
  }

  private async replaceLoading(options: LoadingOptions): Promise<void> {
    // Dismiss the previous indicator: its reference is about to be lost, and some callers set a duration of days.
    const creating = this.dismissLoading().then(() => this.loadingController.create(options));
    this.loading = await presentOverlay(creating);
  }
}
