import { inject, Service } from '@angular/core';
import { ConfigService } from '../../platform/config/config.service.ts';
import { NavController } from '../../platform/ionic.ts';
import { Store } from '../../platform/store/store.ts';
import { SharedService } from '../shared/shared.service.ts';

/** The way to the search. Most shops let only people search whom they know. */
@Service()
export class SearchEntrance {
  private readonly config = inject(ConfigService);
  private readonly navigation = inject(NavController);
  private readonly shared = inject(SharedService);
  private readonly store = inject(Store);

  async open(searchTxt?: string): Promise<void> {
    const state = searchTxt === undefined ? undefined : { searchTxt };
    if (this.config.environment.openAlgoliaSearch || (await this.store.get('uid')))
      await this.navigation.navigateForward('search-items', { state });
    else await this.shared.openLoginModal();
  }
}
