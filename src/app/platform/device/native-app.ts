import { inject, Service } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { version } from '../../../../package.json';
import { ExternalBrowser } from './external-browser.ts';

/** The native app's platform, version and lifecycle. */
@Service()
export class NativeApp {
  readonly isAndroid = Capacitor.getPlatform() === 'android';
  /** Whether this is a phone app, and not a browser. */
  readonly isInstalled = Capacitor.isNativePlatform();
  readonly isIos = Capacitor.getPlatform() === 'ios';

  private readonly browser = inject(ExternalBrowser);

  async version(): Promise<string> {
    return this.isInstalled ? (await App.getInfo()).version : version;
  }

  /** Exits the app on Android. Does nothing elsewhere, since other platforms do not allow it. */
  async exit(): Promise<void> {
    if (this.isAndroid) await App.exitApp();
  }

  /** Loads the app again, at its home page. */
  restart(): void {
    location.replace('/');
  }

  /** Opens the app's store page. `name` is its package name or App Store id. */
  update(name: string): void {
    const store = this.isIos
      ? 'https://apps.apple.com/app/'
      : 'https://play.google.com/store/apps/details?id=';
    this.browser.open(store + name);
  }

  /** Calls the handler each time the app returns from the background. */
  onResume(handler: () => void): void {
    void App.addListener('resume', handler);
  }
}
