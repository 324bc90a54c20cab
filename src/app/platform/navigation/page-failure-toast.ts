import { inject, Service } from '@angular/core';
import { ToastController } from '#app/platform/ionic';
import { Connectivity } from '../cloud/connectivity.ts';
import type { LabelKey } from '../labels/label-keys.ts';
import { LabelService } from '../labels/label.service.ts';

/** Long enough to read the text and reach the button. */
const TOAST_DURATION_MS = 5000;
const QUESTION_DURATION_MS = 10_000;

/** Most pages are downloaded on first use. If that fails, this explains why a tap opens nothing. */
@Service()
export class PageFailureToast {
  private readonly connectivity = inject(Connectivity);
  private readonly toasts = inject(ToastController);
  private readonly labels = inject(LabelService);
  private current: HTMLIonToastElement | undefined;

  /** Offers to try again if `tryAgain` is passed. Without it, the button that opens the page is still on the screen. */
  async show(tryAgain?: () => unknown): Promise<void> {
    await this.labels.intializeSubscriptions(); // at a start, they may still be loading
    // The connection reports an outage only after its first attempt to reconnect.
    const isOffline = !navigator.onLine || this.connectivity.isOffline();
    await this.present(isOffline ? 'SHARED.offline' : 'SHARED.some_issue_msg', tryAgain);
  }

  /** For a link to a page that the app does not have, which no other attempt can open. */
  async showUnknownPage(): Promise<void> {
    await this.labels.intializeSubscriptions();
    await this.present('SHARED.not_available');
  }

  /** Says that the app has to be loaded again, and what is lost then. */
  async offerReload(reload: () => unknown): Promise<void> {
    await this.labels.intializeSubscriptions();
    await this.present('SHARED.reload_needed', reload, QUESTION_DURATION_MS);
  }

  private async present(
    message: LabelKey,
    tryAgain?: () => unknown,
    duration = TOAST_DURATION_MS,
  ): Promise<void> {
    const previous = this.current;
    const toast = await this.toasts.create({
      message: this.labels.get(message),
      duration,
      cssClass: 'above-footer',
      buttons: tryAgain && [{ text: this.labels.get('SHARED.retry'), handler: () => void tryAgain() }],
    });
    this.current = toast;
    await toast.present();
    void previous?.dismiss();
  }
}
