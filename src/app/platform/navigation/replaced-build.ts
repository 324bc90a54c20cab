import { DOCUMENT, inject, Service } from '@angular/core';
import { findFailedScript, importAgain } from '../import-module.ts';

const CHECK_TIMEOUT_MS = 20_000;

/**
 * Most pages are downloaded on first use. Once the server has a new build, it no longer has the files of the one that is
 * open in a browser, so the app has to be loaded again.
 */
@Service()
export class ReplacedBuild {
  private readonly document = inject(DOCUMENT);
  private readonly failedScripts = new Set<string>();

  /**
   * Call this after the page at `url` could not be downloaded. If the server has a new build, loads the app again and opens the
   * page. Also does so if the page fails again although its own script can be downloaded: then another script that it needs was
   * lost, which the browser does not request again until then. Returns true if the page can be opened now.
   */
  async reloadIfNeeded(error: unknown, url: string, state?: unknown): Promise<boolean> {
    const current = location.href;
    if (!(await this.isReplaced())) {
      const script = findFailedScript(error);
      if (!script || !(await this.hasFailedAlthoughReachable(script))) return false;
      if (location.href !== current) return false; // the user has gone on
      if (await importAgain(script).catch(() => undefined)) return true;
    }
    history.pushState(state, '', url);
    location.reload();
    return false;
  }

  /** Loads the current page again if the server has a new build. */
  async reloadIfReplaced(): Promise<void> {
    if (await this.isReplaced()) location.reload();
  }

  private async hasFailedAlthoughReachable(script: string): Promise<boolean> {
    const hasFailedBefore = this.failedScripts.has(script);
    this.failedScripts.add(script);
    if (!hasFailedBefore) return false;
    // The cache would also answer without a connection, in which the app could not be loaded.
    return fetch(script, { cache: 'no-store', signal: AbortSignal.timeout(CHECK_TIMEOUT_MS) }).then(
      ({ ok }) => ok,
      () => false,
    );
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
