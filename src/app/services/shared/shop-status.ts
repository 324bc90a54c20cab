import { inject, Service } from '@angular/core';
import { acceptsOrders } from '#domain/settings/shop-offer';
import { LabelService } from '#app/platform/labels/label.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '../dialogs/dialogs.ts';
import { rejectionMessage } from '../order/rejection-message.ts';

/** Tells customers when the shop takes no orders. */
@Service()
export class ShopStatus {
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly store = inject(LocalStore);

  /** Returns whether the shop takes orders. Shows the shop's message if it does not. */
  async checkIsOpen(): Promise<boolean> {
    const isOpen = acceptsOrders(await this.store.get('storeInfo'));
    if (!isOpen) await this.showClosed();
    return isOpen;
  }

  /** For a request that the server has rejected as "shop-closed". */
  async showClosed(): Promise<void> {
    const store = await this.store.get('storeInfo');
    await this.dialogs.presentAlert(rejectionMessage('shop-closed', this.labels, store));
  }
}
