/*
 * Lists the offers and leads to the page that creates or edits one. The list sends offer:getOffers
 * and takes its rows from offer:publishOffers. Moving a row goes through the offer service and
 * deleting one through the shared admin actions; no handler here touches the rows itself.
 */
import { Component, inject } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Offer } from '#domain/promo/offer';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { NavController } from '#app/platform/ionic';
import { OfferService } from '#app/services/offer/offer.service';

/** All offers, in the order in which customers see them. */
@Component({
  selector: 'app-offer-settings',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page
      menu
      heading="OFFER_SETTINGS.header_text"
      addLabel="OFFER_SETTINGS.add_offer"
      (add)="edit()"
    >
      <app-resource-list [list]="offers" emptyText="OFFER_SETTINGS.no_offers" emptyIcon="pricetags-outline">
        @for (offer of offers.visible(); track offer.id) {
          <app-resource-row
            [name]="offer.name"
            [image]="offer.images?.[0]"
            [actions]="[
              { label: 'SHARED.edit', run: () => edit(offer) },
              { label: 'SHARED.delete', run: () => delete(offer), destructive: true },
            ]"
            (open)="edit(offer)"
          />
        }
      </app-resource-list>
    </app-admin-page>
  `,
})
export default class OfferSettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly navigation = inject(NavController);
  private readonly service = inject(OfferService);

  protected readonly offers = new ResourceList({
    request: ['offer:getOffers'],
    rows: 'offer:publishOffers',
    // Passes on the id of the moved offer and its new sort value, not the whole record.
    reorder: ({ id }, sortedAt) => this.service.updateOffersPosition(id, sortedAt),
  });

  /**
   * The add button calls this without an argument. The state then holds an undefined offerData,
   * which the target page takes as a new offer.
   */
  protected edit(offerData?: WithId<Offer>): void {
    void this.navigation.navigateForward('offer-create', { state: { offerData } });
  }

  protected delete({ id }: WithId<Offer>): void {
    void this.actions.delete({
      confirm: 'OFFER_SETTINGS.delete_offer_alert_msg',
      progress: 'OFFER_SETTINGS.deleting_offer',
      // Wrapped in a function, so that nothing is sent until the delete action runs it.
      run: () => this.actions.send('offer:deleteOffer', id),
      done: 'OFFER_SETTINGS.offer_deleted_successfully!',
    });
  }
}
