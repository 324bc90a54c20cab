import { Service } from '@angular/core';
import { outsideLink } from '#domain/links/outside-link';

/** The phone's own browser, outside the app. */
@Service()
export class PhoneBrowser {
  /** Records and push messages bring the address: a script in it would run in the app. */
  open(url: string | undefined): void {
    const address = url?.startsWith('/') ? url : outsideLink(url); // the shop's own files begin with a slash
    if (address) window.open(address, '_blank', 'noopener');
  }
}
