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
    if (await this.canSearch()) await this.navigation.navigateForward('search-items', { state });
  }

  /** Opens the sign-in modal if it is needed. */
  async canSearch(): Promise<boolean> {
    if (this.config.environment.openAlgoliaSearch || (await this.store.get('uid'))) return true;
    await this.signInGate.openLoginModal();
    return false;
  }
}
