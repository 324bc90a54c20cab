import { Service } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';

const sharedAddress = /\/(product-details|invite)\/[^/]+\/$/;
/** In a browser. No screen has such an address, so the app begins as if it had been opened without one. */
let openedWith = sharedAddress.test(location.href) ? location.href : undefined;
if (openedWith) history.replaceState(null, '', '/');

/** Shared links that open the app or come while it is open. Each is told once. */
@Service()
export class IncomingLinks {
  private follow: ((link: string) => void) | undefined;

  /** Takes the place of whoever listened before. */
  listen(follow: (link: string) => void): void {
    const isFirst = !this.follow;
    this.follow = follow;
    if (Capacitor.isNativePlatform()) {
      if (isFirst) void App.addListener('appUrlOpen', ({ url }) => this.follow?.(url));
    } else if (openedWith) {
      follow(openedWith);
      openedWith = undefined;
    }
  }
}
