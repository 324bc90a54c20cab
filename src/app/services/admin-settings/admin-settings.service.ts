import { inject, Service } from '@angular/core';
import type { StateCode } from '#domain/region/state-code';
import type { StoreSettings } from '#domain/settings/store-settings';
import { serviceBus } from '../../bus/service-bus.ts';
import { Documents } from '../../platform/cloud/documents.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';
import { Store } from '../../platform/store/store.ts';

/** What the shop's owner has settled for everybody. */
@Service()
export class AdminSettingsService {
  private readonly bus = serviceBus('admin-settings-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(Store);

  initializeSubscriptions(): void {
    this.bus.on('admin-settings:getSettingsData', () => this.publishSettingsData());
    this.bus.on('admin-settings:getStoreInfo', () => this.getStoreInfo());
    this.bus.on('admin-settings:getStatesData', () => this.getStatesData());
  }

  /** Undefined also when it cannot be read. */
  getSettingsData(): Promise<StoreSettings | undefined> {
    return this.errors.guard('admin-settings-service:getSettingsData', () => this.publishSettingsData());
  }

  /** Renews the copy on the phone, which many screens read. */
  getStoreInfo(): Promise<StoreSettings | undefined> {
    return this.errors.guard('admin-settings-service:getStoreInfo', async () => {
      const settings = await this.readStore();
      if (settings) await this.store.set('storeInfo', settings);
      return settings;
    });
  }

  private async publishSettingsData(): Promise<StoreSettings | undefined> {
    const settings = await this.readStore();
    this.bus.publish('admin-settings:publishSettingsData', settings);
    return settings;
  }

  private async getStatesData(): Promise<void> {
    const states = await this.documents.read<{ codes?: StateCode[] }>('settings/states');
    this.bus.publish('admin-settings:publishStatesData', states?.codes ?? []);
  }

  private readStore(): Promise<StoreSettings | undefined> {
    return this.documents.read<StoreSettings>('settings/store');
  }
}
