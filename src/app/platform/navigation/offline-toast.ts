import { inject, Service } from '@angular/core';
import { ToastController } from '#app/platform/ionic';
import { Connectivity } from '../cloud/connectivity.ts';
import { LabelService } from '../labels/label.service.ts';

const TOAST_DURATION_MS = 2000;

/** Most pages are downloaded on first use. Without a network, this explains why a tap opens nothing. */
@Service()
export class OfflineToast {
  private readonly connectivity = inject(Connectivity);
  private readonly toasts = inject(ToastController);
  private readonly labels = inject(LabelService);

  async showIfOffline(): Promise<void> {
    // The connection reports an outage only after its first attempt to reconnect.
    if (navigator.onLine && !this.connectivity.isOffline()) return;
    const message = this.labels.get('SHARED.offline');
    const toast = await this.toasts.create({
      message,
      duration: TOAST_DURATION_MS,
      cssClass: 'above-footer',
    });
    await toast.present();
  }
}
