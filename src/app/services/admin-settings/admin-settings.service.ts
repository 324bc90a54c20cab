import { inject, Service } from '@angular/core';
import type { GatewaySettings } from '#domain/settings/payment-settings';
import type { AppSettings } from '#domain/settings/shop-documents';
import type { StoreSettings } from '#domain/settings/store-settings';
import { PaymentSettingsDocuments } from './payment-settings-documents.ts';
import { ShopDocuments } from './shop-documents.ts';
import { StoreInfo } from './store-info.ts';

/** What the shop's owner has settled for everybody. Each subject answers its own requests, in a file beside this one. */
@Service()
export class AdminSettingsService {
  private readonly documents = inject(ShopDocuments);
  private readonly payment = inject(PaymentSettingsDocuments);
  private readonly storeInfo = inject(StoreInfo);

  initializeSubscriptions(): void {
    for (const subject of [this.storeInfo, this.documents, this.payment]) subject.initializeSubscriptions();
  }

  /** Undefined also when it cannot be read. */
  getSettingsData(): Promise<StoreSettings | undefined> {
    return this.storeInfo.getSettingsData();
  }

  /** Renews the copy on the phone, which many screens read. */
  getStoreInfo(): Promise<StoreSettings | undefined> {
    return this.storeInfo.getStoreInfo();
  }

  getAppData(): Promise<AppSettings | undefined> {
    return this.documents.getAppData();
  }

  getStripeData(): Promise<GatewaySettings> {
    return this.payment.getStripeData();
  }

  getPaymentGateway(name: 'paypal' | 'cashfree'): Promise<GatewaySettings | undefined> {
    return this.payment.getPaymentGateway(name);
  }
}
