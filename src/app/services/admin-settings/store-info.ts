import { inject, Service } from '@angular/core';
import { readSettings, withDefaults } from '#domain/settings/read-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { sharedRequest } from '../shared/shared-request.ts';

/** Reads the public store settings and caches them in local storage. */
@Service()
export class StoreInfo {
  private readonly bus = serviceBus('admin-settings-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);
  private subscription: LiveSubscription | undefined;
  /** Callers share one request, because at start-up both the sign-in state and the home page ask. */
  private readonly read = sharedRequest(() => readSettings(this.documents, 'settings/store'));

  initializeSubscriptions(): void {
    this.bus.on('admin-settings:getSettingsData', () => this.publishSettingsData());
    this.bus.on('admin-settings:getStoreInfo', () => this.getStoreInfo());
    this.bus.on('admin-settings:getSubscribedStoreInfo', () => this.getSubscribedStoreInfo());
  }

  getSettingsData(): Promise<StoreSettings | undefined> {
    return this.errors.guard('admin-settings-service:getSettingsData', () => this.publishSettingsData());
  }

  getStoreInfo(): Promise<StoreSettings | undefined> {
    return this.errors.guard('admin-settings-service:getStoreInfo', async () => {
      const settings = await this.read();
      await this.store.set('storeInfo', settings);
      return settings;
    });
  }

  /**
   * All callers share one live query. Restarting it publishes the current value immediately. Rejects if the settings cannot be
   * read.
   */
  private getSubscribedStoreInfo(): Promise<void> {
    this.subscription?.stop();
    return new Promise((resolve, reject) => {
      const publish = async (settings: StoreSettings) => {
        await this.errors.guard('admin-settings-service:getSubscribedStoreInfo', () =>
          this.store.set('storeInfo', settings),
        );
        this.bus.publish('admin-settings:storeInfo', settings);
        resolve();
      };
      this.subscription = this.documents.watchOne(
        'settings/store',
        stored => void publish(withDefaults('settings/store', stored)),
        reject,
      );
    });
  }

  private async publishSettingsData(): Promise<StoreSettings> {
    const settings = await this.read();
    this.bus.publish('admin-settings:publishSettingsData', settings);
    return settings;
  }
}
