import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Identity } from '#app/platform/cloud/identity';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { SharedLinks } from '../shared/shared-links.ts';
import { SignedInHandler } from './signed-in-handler.ts';
import { SignedOutHandler } from './signed-out-handler.ts';
import { SearchKey } from './search-key.ts';

/** What the app does when it learns who uses it: at every start, sign-in and sign-out. */
@Service()
export class AuthState {
  private readonly arrival = inject(SignedInHandler);
  private readonly bus = serviceBus('auth-service');
  private readonly config = inject(ConfigService);
  private readonly departure = inject(SignedOutHandler);
  private readonly errors = inject(ErrorLog);
  private readonly identity = inject(Identity);
  private readonly links = inject(SharedLinks);
  private readonly searchKey = inject(SearchKey);

  follow(): void {
    this.identity.states((user, why) => {
      this.bus.publish('version-compare:versionCompare');
      void this.errors.guard('auth-service:authState', async () => {
        await (user ? this.arrival.handle(user.uid) : this.departure.showSignOutReason(why));
        this.links.handleProductSharing();
        this.bus.publish('admin-settings:getStoreInfo');
        if (this.config.environment.openAlgoliaSearch) await this.searchKey.checkSearchKey();
      });
    });
  }
}
