import { DOCUMENT, inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { ScreenOrientation } from '@capacitor/screen-orientation';
import { SplashScreen } from '@capacitor/splash-screen';
import { StatusBar, Style } from '@capacitor/status-bar';

/** What surrounds the app on a phone. A browser keeps its own frame; there only the splash screen is ours. */
@Service()
export class PhoneScreen {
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
      this.document.getElementById('splash')?.remove();
      if (this.isPhone) void SplashScreen.hide();
    };
    this.document.addEventListener(entered, hide, true);
  }
}
