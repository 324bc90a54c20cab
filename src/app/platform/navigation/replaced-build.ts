import { DOCUMENT, inject, Service } from '@angular/core';
import { findFailedScript } from '../import-module.ts';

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
   * Call this after a page could not be downloaded. If the server has a new build, loads the app again and opens `url`, or else
   * the current page. Also does so if a page fails again although its own script can be downloaded: then another script that it
   * needs was lost, which the browser does not request again until then.
   */
  async reloadIfNeeded(error: unknown, url?: string, state?: unknown): Promise<void> {
    if (!(await this.isReplaced()) && !(await this.isBlocked(findFailedScript(error)))) return;
    if (url) history.pushState(state, '', url);
    location.reload();
  }

  async reloadIfReplaced(): Promise<void> {
    if (await this.isReplaced()) location.reload();
  }

  private async isBlocked(script: string | undefined): Promise<boolean> {
    if (!script) return false;
    const hasFailedBefore = this.failedScripts.has(script);
    this.failedScripts.add(script);
    if (!hasFailedBefore) return false;
    return fetch(script, { signal: AbortSignal.timeout(CHECK_TIMEOUT_MS) }).then(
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
