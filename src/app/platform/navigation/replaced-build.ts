import { DOCUMENT, inject, Injector, Service } from '@angular/core';
import { findFailedScript, importAgain } from '../import-module.ts';
import { PageFailureToast } from './page-failure-toast.ts';

const CHECK_TIMEOUT_MS = 20_000;

/**
 * Most pages are downloaded on first use. Once the server has a new build, it no longer has the files of the one that is
 * open in a browser, so the app has to be loaded again.
 */
@Service()
export class ReplacedBuild {
  private readonly document = inject(DOCUMENT);
  private readonly injector = inject(Injector);
  private readonly failedScripts = new Set<string>();

  /**
   * Call this after the page at `url` could not be downloaded. If the server has a new build, loads the app again and opens the
   * page. Also does so if the page's own script can be downloaded, but another one that it needs was lost, maybe long ago while
   * the page was preloaded: the browser does not request that one again until then. Returns true if the page can be opened now.
   */
  async reloadIfNeeded(error: unknown, url: string, state?: unknown): Promise<boolean> {
    await Promise.resolve(); // the router first restores the address of the current page
    const current = location.href;
    const hasGoneOn = () => location.href !== current;
    if (!(await this.isReplaced())) {
      const script = findFailedScript(error);
      if (!script || !this.mayReloadFor(script) || !(await isReachable(script)) || hasGoneOn()) return false;
      if (await importAgain(script).catch(() => undefined)) return !hasGoneOn();
    }
    if (hasGoneOn()) return false;
    history.pushState(state, '', url);
    location.reload();
    return false;
  }

  /**
   * Call this after a request or a download for the current page has failed. If it can succeed only once the app is loaded again,
   * asks the user, because a half-filled form would be lost.
   */
  async offerReloadIfNeeded(error: unknown): Promise<void> {
    const current = location.href;
    const isNeeded = (await this.isReplaced()) || (await lacksOtherScript(findFailedScript(error)));
    if (isNeeded && location.href === current)
      await this.injector.get(PageFailureToast).offerReload(() => this.reload());
  }

  /** Without a connection, the browser would replace the app by its error page. */
  private async reload(): Promise<void> {
    if (await this.readStartPage()) location.reload();
    else await this.injector.get(PageFailureToast).show();
  }

  /**
   * After a reload, a page has to fail twice. Some pages open by themselves at each start, and would otherwise load the app again
   * without end.
   */
  private mayReloadFor(script: string): boolean {
    const hasFailedBefore = this.failedScripts.has(script);
    this.failedScripts.add(script);
    const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
    return hasFailedBefore || start?.type !== 'reload';
  }

  private async isReplaced(): Promise<boolean> {
    const ownScript = this.document.querySelector('script[src^="main-"]')?.getAttribute('src') ?? '';
    const page = await this.readStartPage();
    return !!page && !page.includes(`src="${ownScript}"`);
  }

  /** Returns an empty text if the server cannot be reached. */
  private async readStartPage(): Promise<string> {
    const page = await fetch('/', { signal: AbortSignal.timeout(CHECK_TIMEOUT_MS) })
      .then(response => response.text())
      .catch(() => '');
    return page.includes('src="main-') ? page : ''; // a captive portal's page has no such script
  }
}

/** The cache would also answer without a connection, in which the app could not be loaded. */
const isReachable = (script: string): Promise<boolean> =>
  fetch(script, { cache: 'no-store', signal: AbortSignal.timeout(CHECK_TIMEOUT_MS) }).then(
    ({ ok }) => ok,
    () => false,
  );

/** Whether the script can be downloaded, but not another one that it needs. */
async function lacksOtherScript(script: string | undefined): Promise<boolean> {
  if (!script || !(await isReachable(script))) return false;
  return importAgain(script).then(
    () => false,
    () => true,
  );
}
