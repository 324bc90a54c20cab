import { inject, Service } from '@angular/core';
import { endpoints } from '#domain/cloud/protocol';
import type { FirstVisit } from '#domain/page/first-visit';
import { BACKEND_URL } from '../cloud/backend-url.ts';
import { parseResponse } from '../cloud/file-urls.ts';
import { LocalStore } from '../storage/local-store.ts';

/** A network that accepts the request but never answers would otherwise hold up the settings for as long as the app runs. */
const REQUEST_TIMEOUT_MS = 20_000;

/** Loads what a guest's first visit shows. The script in index.html preloads the response. */
@Service()
export class FirstVisitLoader {
  /** Undefined on later visits, for anyone but a guest without a region, and if the request failed. */
  loaded: FirstVisit | undefined;

  private readonly store = inject(LocalStore);
  private readonly backendUrl = inject(BACKEND_URL);

  async load(): Promise<FirstVisit | undefined> {
    // Signing out removes the stored settings. After it, the user may have signed in, which can change prices, or chosen a
    // region, which limits the home page.
    if ((await this.store.get('uid')) || (await this.store.get('region'))) return undefined;
    try {
      const response = await fetch(this.backendUrl + endpoints.firstVisit, {
        signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
      });
      if (!response.ok) return undefined;
      this.loaded = parseResponse(await response.text(), this.backendUrl) as FirstVisit;
      const { storeInfo } = this.loaded;
      if (storeInfo) await this.store.set('storeInfo', storeInfo);
    } catch {
      // The caller reads the documents over the connection instead, which retries.
    }
    return this.loaded;
  }
}
