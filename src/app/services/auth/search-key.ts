import { inject, Service } from '@angular/core';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { CurrentUser } from '../user/current-user.ts';

const MAX_KEY_AGE_MS = 24 * 60 * 60 * 1000;

/** Fetches and caches the key that authorizes product searches. */
@Service()
export class SearchKey {
  private readonly config = inject(ConfigService);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly currentUser = inject(CurrentUser);
  private readonly store = inject(LocalStore);

  /** Fetches a key for the signed-in user. On app resume, only an expired key is replaced. */
  checkSearchKey(onResume = false): Promise<void> {
    return this.errors.guard('auth-service:checkSearchKey', async () => {
      if (this.currentUser.uid && (!onResume || (await this.isExpired()))) await this.fetch();
    });
  }

  /** Replaces a rejected or expired key after a failed search. Guests get a key only if guest search is enabled. */
  generateSearchKey(wasRejected: boolean): Promise<void> {
    return this.errors.guard('shared-service:generateSearchKey', async () => {
      if (!this.currentUser.uid && !this.config.environment.openAlgoliaSearch) return;
      if (wasRejected || (await this.isExpired())) await this.fetch();
    });
  }

  private async fetch(): Promise<void> {
    const { uid } = this.currentUser;
    const { key } = await this.functions.getSearchKey();
    // Discard the key if the user signed out during the request.
    if (this.currentUser.uid === uid) await this.store.set('searchKey', { key, createdAt: new Date() });
  }

  private async isExpired(): Promise<boolean> {
    const stored = await this.store.get('searchKey');
    return !!stored?.createdAt && Date.now() - stored.createdAt.getTime() >= MAX_KEY_AGE_MS;
  }
}
