import { Service } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { deepLinkPaths } from '#domain/links/deep-link';

/** Social networks and ad tools append parameters to the links that people share. */
const withoutParameters = (url: string) => url.replace(/[?#].*$/, '');

const DEEP_LINK_PATTERN = new RegExp(`(${deepLinkPaths.join('|')})[^/]+/$`);
const launchPage = withoutParameters(location.href);
/** The deep link that the browser was opened with. No route matches it, so the app starts at the root URL. */
let launchUrl = DEEP_LINK_PATTERN.test(launchPage) ? launchPage : undefined;
if (launchUrl) history.replaceState(null, '', '/');

/** Deep links that launch the app or arrive while it is open. Each link is delivered once. */
@Service()
export class IncomingLinks {
  private handler: ((link: string) => void) | undefined;

  /** Sets the link handler, replacing the previous one. */
  listen(handler: (link: string) => void): void {
    const isFirst = !this.handler;
    this.handler = handler;
    if (Capacitor.isNativePlatform()) {
      if (isFirst) void App.addListener('appUrlOpen', ({ url }) => this.handler?.(withoutParameters(url)));
    } else if (launchUrl) {
      handler(launchUrl);
      launchUrl = undefined;
    }
  }
}
