import { booleanAttribute, Component, computed, inject, input, type ResourceRef } from '@angular/core';
import type { ShownSections } from '#domain/page/resolved-section';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { IonButton, IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { VendorService } from '#app/services/vendor/vendor.service';
import { CartFooterComponent } from '../cart/cart-footer/cart-footer.component.ts';
import { SearchButtonComponent } from '../catalog/search-button/search-button.component.ts';
import { EmptyStateComponent } from '../ui/empty-state/empty-state.component.ts';
import { LoadingStateComponent } from '../ui/loading-state/loading-state.component.ts';
import { PageHeaderComponent } from '../ui/page-header/page-header.component.ts';
import { WidgetsComponent } from './widgets.component.ts';

/** The frame of a page that consists of widget sections. Projected content goes above them. */
@Component({
  selector: 'app-sections-page',
  imports: [
    CartFooterComponent,
    EmptyStateComponent,
    IonButton,
    IonContent,
    LoadingStateComponent,
    PageHeaderComponent,
    SearchButtonComponent,
    TranslatePipe,
    WidgetsComponent,
  ],
  template: `
    <app-page-header backBtn [headerTxt]="heading()"><app-search-button /></app-page-header>
    <ion-content class="ion-padding">
      @if (sections()?.length) {
        <ng-content />
        <app-widgets [sections]="sections()!" [embedded]="embedded()" />
      } @else if (page().isLoading()) {
        <app-loading-state (retry)="page().reload()" />
      } @else {
        <app-empty-state icon="storefront-outline" [title]="'CUSTOM_PAGE.no_sections' | translate">
          <ion-button fill="outline" (click)="page().reload()">{{ 'SHARED.retry' | translate }}</ion-button>
        </app-empty-state>
      }
    </ion-content>
    <app-cart-footer />
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class SectionsPageComponent {
  readonly heading = input.required<string>();
  readonly page = input.required<ResourceRef<ShownSections | undefined>>();
  /** Keeps a form from navigating away from this page. */
  readonly embedded = input(false, { transform: booleanAttribute });

  protected readonly sections = computed(() => this.page().value()?.sections);

  constructor() {
    inject(VendorService).ensureSettingsLoaded();
    inject(Connectivity).retryFailed(
      () => !!this.page().value()?.hasFailed,
      () => this.page().reload(),
    );
  }
}
