import { Component, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Offer } from '#domain/promo/offer';
import { screenBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { OfferCardComponent } from './offer-card.component.ts';

/** The offers tab. */
@Component({
  selector: 'app-all-offers',
  host: { class: 'wide-page' },
  imports: [
    EmptyStateComponent,
    IonContent,
    LoadingStateComponent,
    OfferCardComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header menuBtn [headerTxt]="'ALL_OFFERS.header_text' | translate" />
    <ion-content class="ion-padding">
      @if (allOffers(); as offers) {
        @if (offers.length) {
          <div class="offers">
            @for (offer of offers; track offer.id) {
              <app-offer-card [offer]="offer" />
            }
          </div>
        } @else {
          <app-empty-state icon="pricetags-outline" [title]="'ALL_OFFERS.no_offers' | translate" />
        }
      } @else {
        <app-loading-state for="offer:getOffers" (retry)="loadOffers()" />
      }
    </ion-content>
  `,
  styles: `
    .offers {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(100%, 22rem), 1fr));
      gap: var(--page-margin);
    }
  `,
})
export default class AllOffersPage {
  protected readonly allOffers = signal<readonly WithId<Offer>[] | undefined>(undefined);
  private readonly bus = screenBus('all-offers-page');

  constructor() {
    this.bus.on('offer:publishOffers', offers => this.allOffers.set(offers));
  }

  /** Reloads on every visit, so that a withdrawn offer does not stay for as long as the app runs. */
  ionViewWillEnter(): void {
    this.loadOffers();
  }

  protected loadOffers(): void {
    this.bus.publish('offer:getOffers');
  }
}
