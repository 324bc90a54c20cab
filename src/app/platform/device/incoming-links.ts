import { Service } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';

/** A browser opens a link by its address, which the router changes at once. */
const sharedAddress = /\/(product-details|invite)\/[^/]+\/$/;
let openedWith = sharedAddress.test(location.href) ? location.href : undefined;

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
