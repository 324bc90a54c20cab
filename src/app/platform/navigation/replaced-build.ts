import { DOCUMENT, inject, Service } from '@angular/core';

const CHECK_TIMEOUT_MS = 20_000;

/**
 * Most pages are downloaded on first use. Once the server has a new build, it no longer has the files of the one that is
 * open in a browser, so the app has to be loaded again.
 */
@Service()
export class ReplacedBuild {
  private readonly document = inject(DOCUMENT);

  /**
   * Call this after a page could not be downloaded. If the server has a new build, opens `url` with it, or else the current
   * page.
   */
  async reloadIfReplaced(url?: string, state?: unknown): Promise<void> {
    if (!(await this.isReplaced())) return;
    if (url) history.pushState(state, '', url);
    location.reload();
  }

  private async isReplaced(): Promise<boolean> {
    const ownScript = this.document.querySelector('script[src^="main-"]')?.getAttribute('src') ?? '';
    const signal = AbortSignal.timeout(CHECK_TIMEOUT_MS);
    const page = await fetch('/', { signal })
      .then(response => response.text())
      .catch(() => '');
    // Without a connection there is no page, and a captive portal's has no such script.
    return page.includes('src="main-') && !page.includes(`src="${ownScript}"`);
  }
}
