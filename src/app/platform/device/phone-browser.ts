import { Service } from '@angular/core';

/** The phone's own browser, outside the app. */
@Service()
export class PhoneBrowser {
  /** Only addresses of the web: records and push messages bring them, and others would run in the app. */
  open(url: string | undefined): void {
    if (url && /^https?:\/\//i.test(url)) window.open(url, '_blank', 'noopener');
  }
}
