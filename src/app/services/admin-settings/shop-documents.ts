import { inject, Service } from '@angular/core';
import { readSettings } from '#domain/settings/read-settings';
import type { AppSettings } from '#domain/settings/shop-documents';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { writes } from '#app/platform/cloud/writes';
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
        await readSettings(this.documents, 'settings/invoice'),
      ),
    );
    this.bus.on('admin-settings:getAppData', async () =>
      this.bus.publish('admin-settings:publishAppData', await this.readAppData()),
    );
    this.bus.on('admin-settings:getStatesData', async () => {
      const { codes } = await readSettings(this.documents, 'settings/states');
      this.bus.publish('admin-settings:publishStatesData', codes);
    });
    this.bus.on('admin-settings:saveTermsAndPrivacy', async ({ terms, privacy }) => {
      await this.documents.merge('settings/policies', { terms, privacy });
      this.bus.publish('admin-settings:saveTermsAndPrivacySuccess');
    });
    this.bus.on('admin-settings:getTermsAndPrivacyData', async () =>
      this.bus.publish(
        'admin-settings:publishTermsAndPrivacyData',
        await readSettings(this.documents, 'settings/policies'),
      ),
    );
  }

  /** Returns undefined if the read fails. */
  getAppData(): Promise<AppSettings | undefined> {
    return this.errors.guard('admin-settings-service:getAppData', () => this.readAppData());
  }

  private readAppData(): Promise<AppSettings> {
    return readSettings(this.documents, 'settings/app');
  }

  /** Saves the changes to the three documents atomically. */
  private async saveSettingsData(
    ...[store, invoice, app]: Topics['admin-settings:saveSettingsData']
  ): Promise<void> {
    const changes = [
      writes.merge('settings/store', store),
      writes.merge('settings/invoice', invoice),
      writes.merge('settings/app', app),
    ].filter(({ data }) => Object.keys(data).length);
    if (changes.length) await this.documents.batch(changes);
    this.bus.publish('admin-settings:saveSettingsDataSuccess');
  }
}
