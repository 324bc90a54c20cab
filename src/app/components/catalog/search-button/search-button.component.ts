import { Component, inject } from '@angular/core';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { SearchNavigation } from '#app/services/search-engine/search-navigation';

/** Header button that opens the product search. */
@Component({
  selector: 'app-search-button',
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `
    <ion-button
      fill="clear"
      color="dark"
      [attr.aria-label]="'SHOP_CATEGORIES.search_for_products' | translate"
      (click)="search.open()"
    >
      <ion-icon slot="icon-only" name="search" aria-hidden="true" />
    </ion-button>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class SearchButtonComponent {
  protected readonly search = inject(SearchNavigation);
}
