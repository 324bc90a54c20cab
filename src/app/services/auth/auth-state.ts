import { inject, Service } from '@angular/core';
import { serviceBus } from '../../bus/service-bus.ts';
import { Identity } from '../../platform/cloud/identity.ts';
import { ConfigService } from '../../platform/config/config.service.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';
import { SharedLinks } from '../shared/shared-links.ts';
import { Arrival } from './arrival.ts';
import { Departure } from './departure.ts';
import { SearchKey } from './search-key.ts';

/** What the app does when it learns who uses it: at every start, sign-in and sign-out. */
@Service()
export class AuthState {
  private readonly arrival = inject(Arrival);
  private readonly bus = serviceBus('auth-service');
  private readonly config = inject(ConfigService);
  private readonly departure = inject(Departure);
  private readonly errors = inject(ErrorLog);
  private readonly identity = inject(Identity);
  private readonly links = inject(SharedLinks);
  private readonly searchKey = inject(SearchKey);

  follow(): void {
    this.identity.states((user, why) => {
      this.bus.publish('version-compare:versionCompare');
      void this.errors.guard('auth-service:authState', async () => {
        await (user ? this.arrival.welcome(user.uid) : this.departure.sayGoodbye(why));
        this.links.handleProductSharing();
        this.bus.publish('admin-settings:getStoreInfo');
        if (this.config.environment.openAlgoliaSearch) await this.searchKey.checkSearchKey();
      });
    });
  }
}
