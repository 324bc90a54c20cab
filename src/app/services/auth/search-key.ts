import { inject, Service } from '@angular/core';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { CurrentUser } from '../user/current-user.ts';

const longestUse = 24 * 60 * 60 * 1000;

/** What the phone searches the shop with. */
@Service()
export class SearchKey {
  private readonly config = inject(ConfigService);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly person = inject(CurrentUser);
  private readonly store = inject(LocalStore);

  /** Coming back to the app only renews a key that has grown old. */
  checkSearchKey(onResume = false): Promise<void> {
    return this.errors.guard('auth-service:checkSearchKey', async () => {
      if (this.person.uid && (!onResume || (await this.isOld()))) await this.fetch();
    });
  }

  /** For a search that did not succeed. Guests get a key only where they may search. */
  generateSearchKey(isRefused: boolean): Promise<void> {
    return this.errors.guard('shared-service:generateSearchKey', async () => {
      if (!this.person.uid && !this.config.environment.openAlgoliaSearch) return;
      if (isRefused || (await this.isOld())) await this.fetch();
    });
  }

  private async fetch(): Promise<void> {
    const { uid } = this.person;
    const { key } = await this.functions.get<{ key: string }>('search-getSearchKey');
    // Whoever has left meanwhile leaves no key behind.
    if (this.person.uid === uid) await this.store.set('searchKey', { key, createdAt: new Date() });
  }

  private async isOld(): Promise<boolean> {
    const stored = await this.store.get('searchKey');
    return !!stored?.createdAt && Date.now() - stored.createdAt.getTime() >= longestUse;
  }
}
