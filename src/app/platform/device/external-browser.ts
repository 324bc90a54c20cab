import { Service } from '@angular/core';
import { toSafeExternalUrl } from '#domain/links/external-url';

/** The phone's own browser, outside the app. */
@Service()
export class ExternalBrowser {
  /** Records and push messages bring the address: a script in it would run in the app. */
  open(url: string | undefined): void {
    const address = url?.startsWith('/') ? url : toSafeExternalUrl(url); // the shop's own files begin with a slash
    if (address) window.open(address, '_blank', 'noopener');
  }
}
