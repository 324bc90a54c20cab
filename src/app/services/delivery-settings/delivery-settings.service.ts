import { inject, Service } from '@angular/core';
import { deliversTo } from '#domain/delivery/delivers-to';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import { serviceBus } from '../../bus/service-bus.ts';
import { Documents } from '../../platform/cloud/documents.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';
import { Store } from '../../platform/store/store.ts';

/** How and where the shop delivers. */
@Service()
export class DeliverySettingsService {
  private readonly bus = serviceBus('delivery-settings-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(Store);

  initializeSubscriptions(): void {
    this.bus.on('delivery-settings:checkPincode', pincode => this.checkPincode(pincode));
  }

  /** Renews the copy on the phone, by which the sign-in knows whether to ask for the pincode. */
  deliverySettingsDataInStorage(): Promise<void> {
    return this.errors.guard('delivery-settings-service:deliverySettingsDataInStorage', async () => {
      const settings = await this.readSettings();
      if (settings) await this.store.set('deliverySettings', settings);
    });
  }

  private async checkPincode(pincode: string): Promise<void> {
    if (deliversTo(pincode, await this.readSettings()))
      this.bus.publish('delivery-settings:pincodeDeliverable');
    else this.bus.publish('delivery-settings:pincodeNotDeliverable');
  }

  private readSettings(): Promise<DeliverySettings | undefined> {
    return this.documents.read<DeliverySettings>('features/delivery');
  }
}
