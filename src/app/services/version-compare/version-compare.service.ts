import { inject, Service } from '@angular/core';
import type { AppSettings } from '#domain/settings/shop-documents';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { NativeApp } from '#app/platform/device/native-app';
import { LocalStore } from '#app/platform/storage/local-store';

/** Compares the installed version with the one that the shop requires. The home page acts on the stored result. */
@Service()
export class VersionCompareService {
  private readonly app = inject(NativeApp);
  private readonly bus = serviceBus('version-compare-service');
  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);

  initializeSubscriptions(): void {
    this.bus.on('version-compare:versionCompare', () => this.versionCompare());
  }

  private async versionCompare(): Promise<void> {
    const installedVersion = await this.app.version();
    const settings = await this.documents.read('settings/app');
    if (!settings) return;
    const { appStoreUrl = '', playstoreUrl = '', appVersion, forceUpdate } = settings;
    await Promise.all([
      this.store.set('appPackageName', this.getStoreId(settings)),
      this.store.set('appUrls', { appStoreUrl, playstoreUrl }),
      this.store.set('newUpdateAvailable', forceUpdate === true && installedVersion !== appVersion),
    ]);
  }

  private getStoreId({ appPackageName = '', appStoreUrl }: Partial<AppSettings>): string {
    if (!this.app.isIos) return this.app.isAndroid ? appPackageName : '';
    if (appStoreUrl === undefined) throw new Error('settings/app has no appStoreUrl');
    return appStoreUrl.slice(appStoreUrl.lastIndexOf('/') + 1);
  }
}
