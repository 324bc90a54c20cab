import { Service } from '@angular/core';
import { toSafeExternalUrl } from '#domain/links/external-url';

/** Opens URLs in the system browser. */
@Service()
export class ExternalBrowser {
  /** The URL is sanitized: it comes from documents and push notifications, and a script URL would run in the app. */
  open(url: string | undefined): void {
    const safeUrl = url?.startsWith('/') ? url : toSafeExternalUrl(url); // uploaded files have relative URLs
    if (safeUrl) window.open(safeUrl, '_blank', 'noopener');
  }
}
