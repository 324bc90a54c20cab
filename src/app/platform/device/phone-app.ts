import { Service } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { version } from '../../../../package.json';

/** The app as the phone sees it. */
@Service()
export class PhoneApp {
  readonly isAndroid = Capacitor.getPlatform() === 'android';
  readonly isIos = Capacitor.getPlatform() === 'ios';

  async version(): Promise<string> {
    return Capacitor.isNativePlatform() ? (await App.getInfo()).version : version;
  }

  /** Only Android lets an app close itself; elsewhere it stays as it is. */
  async exit(): Promise<void> {
    if (this.isAndroid) await App.exitApp();
  }

  /** Each time the app comes back from the background. */
  onResume(comeBack: () => void): void {
    void App.addListener('resume', comeBack);
  }
}
