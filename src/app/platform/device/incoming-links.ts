import { Service } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { deepLinkPaths } from '#domain/links/deep-link';

/** Social networks and ad tools append parameters to the links that people share. */
const withoutParameters = (url: string) => url.replace(/[?#].*$/, '');

const DEEP_LINK_PATTERN = new RegExp(`(${deepLinkPaths.join('|')})[^/]+/$`);
const launchPage = withoutParameters(location.href);
/** The deep link that the browser was opened with, stored until it has been handled: the page can be reloaded before. */
const LAUNCH_LINK = 'launchLink';
if (DEEP_LINK_PATTERN.test(launchPage)) {
  sessionStorage.setItem(LAUNCH_LINK, launchPage);
  // No route matches the link, so the app starts at the root URL.
  history.replaceState(null, '', '/');
}
let launchLink = sessionStorage.getItem(LAUNCH_LINK);

/** Deep links that launch the app or arrive while it is open. Each link is delivered once. */
@Service()
export class IncomingLinks {
  private handler: ((link: string) => Promise<void>) | undefined;

  /** Sets the link handler, replacing the previous one. */
  listen(handler: (link: string) => Promise<void>): void {
    const isFirst = !this.handler;
    this.handler = handler;
    if (Capacitor.isNativePlatform()) {
      if (isFirst)
        void App.addListener('appUrlOpen', ({ url }) => void this.handler?.(withoutParameters(url)));
    } else if (launchLink) {
      void handler(launchLink).then(() => sessionStorage.removeItem(LAUNCH_LINK));
      launchLink = null;
    }
  }
}
