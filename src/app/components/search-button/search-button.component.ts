import { Component, inject } from '@angular/core';
import { IonButton, IonIcon, NavController } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { ConfigService } from '../../platform/config/config.service.ts';
import { SharedService } from '../../services/shared/shared.service.ts';

/** Leads to the search from the end of a page's header. Most shops let only people search whom they know. */
@Component({
  selector: 'app-search-button',
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `
    <ion-button
      fill="clear"
      color="dark"
      [attr.aria-label]="'SHOP_CATEGORIES.search_for_products' | translate"
      (click)="goToSearch()"
    >
      <ion-icon slot="icon-only" name="search" />
    </ion-button>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class SearchButtonComponent {
  private readonly config = inject(ConfigService);
  private readonly navigation = inject(NavController);
  private readonly shared = inject(SharedService);

  protected async goToSearch(): Promise<void> {
    const maySearch = this.config.environment.openAlgoliaSearch || (await this.shared.getStorageUid());
    if (maySearch) await this.navigation.navigateForward('search-items');
    else await this.shared.openLoginModal();
  }
}
