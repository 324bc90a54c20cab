import { inject, Service } from '@angular/core';
import type { StateCode } from '#domain/region/state-code';
import type { AppSettings, InvoiceSettings, StorePolicies } from '#domain/settings/shop-documents';
import type { StoreSettings } from '#domain/settings/store-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';

/** Settings documents: store policies, invoice images, app store URLs and the list of states. */
@Service()
export class ShopDocuments {
  private readonly bus = serviceBus('admin-settings-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);

  initializeSubscriptions(): void {
    this.bus.on('admin-settings:saveSettingsData', (store, invoice, app) =>
      this.saveSettingsData(store, invoice, app),
    );
    this.bus.on('admin-settings:getInvoiceData', async () =>
      this.bus.publish(
        'admin-settings:publishInvoiceData',
        await this.documents.read<InvoiceSettings>('settings/invoice'),
      ),
    );
    this.bus.on('admin-settings:getAppData', async () =>
      this.bus.publish('admin-settings:publishAppData', await this.readAppData()),
    );
    this.bus.on('admin-settings:getStatesData', async () => {
      const states = await this.documents.read<{ codes?: StateCode[] }>('settings/states');
      this.bus.publish('admin-settings:publishStatesData', states?.codes ?? []);
    });
    this.bus.on('admin-settings:saveTermsAndPrivacy', async ({ terms, privacy }) => {
      await this.documents.merge('settings/policies', { terms, privacy });
      this.bus.publish('admin-settings:saveTermsAndPrivacySuccess');
    });
    this.bus.on('admin-settings:getTermsAndPrivacyData', async () =>
      this.bus.publish(
        'admin-settings:publishTermsAndPrivacyData',
        await this.documents.read<StorePolicies>('settings/policies'),
      ),
    );
  }

  getAppData(): Promise<AppSettings | undefined> {
    return this.errors.guard('admin-settings-service:getAppData', () => this.readAppData());
  }

  private readAppData(): Promise<AppSettings | undefined> {
    return this.documents.read<AppSettings>('settings/app');
  }

  /** Saves the three documents atomically. */
  private async saveSettingsData(
    store: Partial<StoreSettings>,
    invoice: InvoiceSettings,
    { appStoreUrl, playstoreUrl }: Pick<AppSettings, 'appStoreUrl' | 'playstoreUrl'>,
  ): Promise<void> {
    await this.documents.batch([
      { kind: 'merge', path: 'settings/store', data: store },
      { kind: 'merge', path: 'settings/invoice', data: invoice },
      { kind: 'merge', path: 'settings/app', data: { appStoreUrl, playstoreUrl } },
    ]);
    this.bus.publish('admin-settings:saveSettingsDataSuccess');
  }
}
