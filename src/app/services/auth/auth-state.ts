import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Identity } from '#app/platform/cloud/identity';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { NotificationTaps } from '../chat/notification-taps.ts';
import { SharedLinks } from '../shared/shared-links.ts';
import { SignedInHandler } from './signed-in-handler.ts';
import { SignedOutHandler } from './signed-out-handler.ts';
import { SearchKey } from './search-key.ts';

/** Handles auth state changes: app start, sign-in and sign-out. */
@Service()
export class AuthState {
  private readonly signedIn = inject(SignedInHandler);
  private readonly bus = serviceBus('auth-service');
  private readonly config = inject(ConfigService);
  private readonly signedOut = inject(SignedOutHandler);
  private readonly errors = inject(ErrorLog);
  private readonly identity = inject(Identity);
  private readonly links = inject(SharedLinks);
  private readonly notifications = inject(NotificationTaps);
  private readonly searchKey = inject(SearchKey);

  watch(): void {
    this.identity.onAuthStateChange((user, reason) => {
      this.bus.publish('version-compare:versionCompare');
      void this.errors.guard('auth-service:authState', async () => {
        if (user) await Promise.all([this.signedIn.handle(user.uid), this.signedOut.restoreLanguage()]);
        else await this.signedOut.handle(reason);
        void this.notifications.checkForNotificationPermissions();
        this.links.handleProductSharing();
        this.bus.publish('admin-settings:getStoreInfo');
        if (this.config.environment.openAlgoliaSearch) await this.searchKey.checkSearchKey();
      });
    });
  }
}
