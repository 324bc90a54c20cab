import { DOCUMENT, inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { ScreenOrientation } from '@capacitor/screen-orientation';
import { SplashScreen } from '@capacitor/splash-screen';
import { StatusBar, Style } from '@capacitor/status-bar';

/** Milliseconds after which Ionic lets taps through to a page that has just come. */
const pageHears = 200;

/** What surrounds the app on a phone. A browser keeps its own frame; there only the splash screen is ours. */
@Service()
export class SystemUi {
  private readonly document = inject(DOCUMENT);
  private readonly isPhone = Capacitor.isNativePlatform();

  colourStatusBar(color: string): void {
    if (this.isPhone) void StatusBar.setBackgroundColor({ color });
  }

  lightStatusBarText(): void {
    if (this.isPhone) void StatusBar.setStyle({ style: Style.Dark }); // named after what lies behind the text
  }

  lockPortrait(): void {
    if (this.isPhone) void ScreenOrientation.lock({ orientation: 'portrait' });
  }

  hideSplashBehindFirstPage(): void {
    const entered = 'ionViewDidEnter';
    const hide = ({ target }: Event) => {
      if ((target as Element).matches('app-tabs')) return; // still without a page in it
      this.document.removeEventListener(entered, hide, true);
      if (this.isPhone) void SplashScreen.hide();
      const { tap } = splash.dataset;
      splash.remove();
      if (tap) setTimeout(() => this.repeatTap(JSON.parse(tap)), pageHears);
    };
    const splash = this.document.getElementById('splash')!;
    // The front page as it was last is worth more than the phone's own splash screen.
    if (this.isPhone && splash.querySelector('.photo')) void SplashScreen.hide();
    this.document.addEventListener(entered, hide, true);
  }

  /** Somebody has taken the photo of the page for the page. */
  private repeatTap([x, y]: [number, number]): void {
    const target = this.document.elementFromPoint(x, y);
    if (target instanceof HTMLElement) target.click();
  }
}
