import { inject, Service } from '@angular/core';
import { ConfigService } from '#app/platform/config/config.service';
import { NavController } from '#app/platform/ionic';
import { SignInGate } from '../auth/sign-in-gate.ts';

/** Opens the search page, or the sign-in modal for a guest unless guest search is enabled. */
@Service()
export class SearchNavigation {
  private readonly config = inject(ConfigService);
  private readonly navigation = inject(NavController);
  private readonly signInGate = inject(SignInGate);

  async open(searchTxt?: string): Promise<void> {
    const state = searchTxt === undefined ? undefined : { searchTxt };
    if (await this.canSearch()) await this.navigation.navigateForward('search-items', { state });
  }

  /** Resolves to false for a guest who must sign in first. */
  async isAllowed(): Promise<boolean> {
    return this.config.environment.openAlgoliaSearch || !!(await this.signInGate.getStorageUid());
  }

  /** Opens the sign-in modal if it is needed, and waits for it. */
  async canSearch(): Promise<boolean> {
    return (await this.isAllowed()) || this.signInGate.signIn();
  }
}
