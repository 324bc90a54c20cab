import { DOCUMENT, inject, Service } from '@angular/core';

export type UpdateStatus = 'up to date' | 'downloading' | 'error';

/**
 * Brings new web content without a visit to the app store. It comes only from where the app itself was loaded, and
 * is in use after the reload that ends a download.
 */
@Service()
export class LiveUpdate {
  private readonly document = inject(DOCUMENT);

  async sync(report: (status: UpdateStatus) => void): Promise<void> {
    try {
      const startPage = await load(this.document.baseURI);
      const newest = new DOMParser().parseFromString(await startPage.text(), 'text/html');
      const isCurrent = String(filesOf(newest)) === String(filesOf(this.document));
      if (isCurrent) return report('up to date');

      report('downloading');
      await Promise.all(filesOf(newest).map(file => load(new URL(file, this.document.baseURI).href)));
      this.document.location.reload();
    } catch {
      report('error');
    }
  }
}

/** Their names change with their content. */
function filesOf(startPage: Document): string[] {
  const scripts = startPage.querySelectorAll('script[type=module][src]');
  return [...scripts].map(script => script.getAttribute('src') ?? '');
}

async function load(address: string): Promise<Response> {
  const answer = await fetch(address, { cache: 'no-cache' });
  if (!answer.ok) throw new Error(`${address} answered ${answer.status}`);
  return answer;
}
