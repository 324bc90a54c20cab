import { inject, Service } from '@angular/core';
import { readSettings, type Settings } from '#domain/settings/read-settings';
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
    const settings = await readSettings(this.documents, 'settings/app');
    const { appStoreUrl, playstoreUrl, appVersion, forceUpdate } = settings;
    await Promise.all([
      this.store.set('appPackageName', this.getStoreId(settings)),
      this.store.set('appUrls', { appStoreUrl, playstoreUrl }),
      // A browser has just loaded the server's own build, so there is nothing to update.
      this.store.set(
        'newUpdateAvailable',
        this.app.isInstalled && forceUpdate && installedVersion !== appVersion,
      ),
    ]);
  }

  private getStoreId({ appPackageName, appStoreUrl }: Settings<'settings/app'>): string {
    if (!this.app.isIos) return this.app.isAndroid ? appPackageName : '';
    return appStoreUrl.slice(appStoreUrl.lastIndexOf('/') + 1);
  }
}
