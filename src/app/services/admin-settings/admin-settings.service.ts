import { inject, Service } from '@angular/core';
import type { AppSettings } from '#domain/settings/shop-documents';
import type { StoreSettings } from '#domain/settings/store-settings';
import { PaymentSettingsDocuments } from './payment-settings-documents.ts';
import { ShopDocuments } from './shop-documents.ts';
import { StoreInfo } from './store-info.ts';

/** Shop-wide settings. A facade: the bus handlers are in the other files of this folder. */
@Service()
export class AdminSettingsService {
  private readonly documents = inject(ShopDocuments);
  private readonly payment = inject(PaymentSettingsDocuments);
  private readonly storeInfo = inject(StoreInfo);

  initializeSubscriptions(): void {
    for (const handler of [this.storeInfo, this.documents, this.payment]) handler.initializeSubscriptions();
  }

  /** Returns undefined if the read fails. */
  getSettingsData(): Promise<StoreSettings | undefined> {
    return this.storeInfo.getSettingsData();
  }

  /** Reads the store settings and refreshes the cached copy that many screens use. */
  getStoreInfo(): Promise<StoreSettings | undefined> {
    return this.storeInfo.getStoreInfo();
  }

  getAppData(): Promise<AppSettings | undefined> {
    return this.documents.getAppData();
  }
}
