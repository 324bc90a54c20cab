import { inject, Service } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { version } from '../../../../package.json';
import { ExternalBrowser } from './external-browser.ts';

/** The app as the phone sees it. */
@Service()
export class NativeApp {
  readonly isAndroid = Capacitor.getPlatform() === 'android';
  readonly isIos = Capacitor.getPlatform() === 'ios';

  private readonly browser = inject(ExternalBrowser);

  async version(): Promise<string> {
    return Capacitor.isNativePlatform() ? (await App.getInfo()).version : version;
  }

  /** Only Android lets an app close itself; elsewhere it stays as it is. */
  async exit(): Promise<void> {
    if (this.isAndroid) await App.exitApp();
  }

  /** Where a newer app can be had, by the name that the app store has for this one. */
  openStorePage(name: string): void {
    const store = this.isIos
      ? 'https://apps.apple.com/app/'
      : 'https://play.google.com/store/apps/details?id=';
    this.browser.open(store + name);
  }

  /** Each time the app comes back from the background. */
  onResume(comeBack: () => void): void {
    void App.addListener('resume', comeBack);
  }
}
