import { DOCUMENT, inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { ScreenOrientation } from '@capacitor/screen-orientation';
import { SplashScreen } from '@capacitor/splash-screen';
import { StatusBar, Style } from '@capacitor/status-bar';
import { replayTaps, type SnapshotTap } from '../startup-snapshot/snapshot-taps.ts';

/** How long Ionic blocks taps after a page has entered. */
const TAP_BLOCK_MS = 200;

/** Controls the status bar, orientation and splash screen. In a browser only the splash screen applies. */
@Service()
export class SystemUi {
  private readonly document = inject(DOCUMENT);
  private readonly isNative = Capacitor.isNativePlatform();

  setStatusBarColor(color: string): void {
    if (this.isNative) void StatusBar.setBackgroundColor({ color });
  }

  /** New phones show the page's white header behind the status bar, whatever its color. */
  darkStatusBarText(): void {
    if (this.isNative) void StatusBar.setStyle({ style: Style.Light }); // Style.Light means a light background
  }

  lockPortrait(): void {
    if (this.isNative) void ScreenOrientation.lock({ orientation: 'portrait' });
  }

  hideSplashBehindFirstPage(onFirstPage: () => void): void {
    const entered = 'ionViewDidEnter';
    const hide = ({ target }: Event) => {
      if ((target as Element).matches('app-tabs')) return; // the tabs shell has no page in it yet
      this.document.removeEventListener(entered, hide, true);
      onFirstPage();
      const { taps } = splash.dataset;
      splash.remove();
      if (taps) setTimeout(() => void replayTaps(JSON.parse(taps) as SnapshotTap[]), TAP_BLOCK_MS);
    };
    const splash = this.document.getElementById('splash')!;
    // The page has its own splash. Android draws nothing behind the native one, but a page needs frames to enter.
    if (this.isNative) void SplashScreen.hide();
    this.document.addEventListener(entered, hide, true);
  }
}
