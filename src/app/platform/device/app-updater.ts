import { DOCUMENT, inject, Service } from '@angular/core';

export type UpdateStatus = 'up to date' | 'downloading' | 'error';

/**
 * Updates the web bundle without an app store release. Downloads only from the app's own origin, then reloads the
 * page to activate the new version.
 */
@Service()
export class AppUpdater {
  private readonly document = inject(DOCUMENT);

  async sync(report: (status: UpdateStatus) => void): Promise<void> {
    try {
      const indexPage = await load(this.document.baseURI);
      const latest = new DOMParser().parseFromString(await indexPage.text(), 'text/html');
      const isCurrent = String(scriptUrls(latest)) === String(scriptUrls(this.document));
      if (isCurrent) return report('up to date');

      report('downloading');
      await Promise.all(scriptUrls(latest).map(file => load(new URL(file, this.document.baseURI).href)));
      this.document.location.reload();
    } catch {
      report('error');
    }
  }
}

/** The script names contain content hashes, so they identify the version. */
function scriptUrls(indexPage: Document): string[] {
  const scripts = indexPage.querySelectorAll('script[type=module][src]');
  return [...scripts].map(script => script.getAttribute('src') ?? '');
}

async function load(url: string): Promise<Response> {
  const response = await fetch(url, { cache: 'no-cache' });
  if (!response.ok) throw new Error(`${url} returned status ${response.status}`);
  return response;
}
