import { inject, Service } from '@angular/core';
import { ConfigService } from '#app/platform/config/config.service';
import { NavController } from '#app/platform/ionic';
import { LocalStore } from '#app/platform/storage/local-store';
import { SignInGate } from '../auth/sign-in-gate.ts';

/** Opens the search page, or the sign-in modal for a guest unless guest search is enabled. */
@Service()
export class SearchNavigation {
  private readonly config = inject(ConfigService);
  private readonly navigation = inject(NavController);
  private readonly signInGate = inject(SignInGate);
  private readonly store = inject(LocalStore);

  async open(searchTxt?: string): Promise<void> {
    const state = searchTxt === undefined ? undefined : { searchTxt };
    if (this.config.environment.openAlgoliaSearch || (await this.store.get('uid')))
      await this.navigation.navigateForward('search-items', { state });
    else await this.signInGate.openLoginModal();
  }
}
