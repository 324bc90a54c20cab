import { Component, inject } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { serverValue } from '#app/platform/signals/server-value';
import { BestSellersService } from '#app/services/best-sellers/best-sellers.service';

/** The hand-picked best sellers in their order, and the switch of the whole feature. */
@Component({
  selector: 'app-admin-best-sellers',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page
      heading="ADMIN_BEST_SELLERS.header_text"
      backTo="all-settings"
      addLabel="SHARED.add_new"
      (add)="modals.open('best-sellers-modal')"
    >
      @if (entries.visible().length) {
        <app-section>
          <app-instant-switch
            label="ADMIN_BEST_SELLERS.show_best_sellers"
            savedText="ADMIN_BEST_SELLERS.status_changed_successfully"
            request="best-sellers:getBestSellersActiveStatus"
            [(checked)]="isActive"
            [save]="isOn => actions.send('best-sellers:changeBestSellersStatus', isOn)"
          />
        </app-section>
      }
      <app-resource-list
        [list]="entries"
        emptyText="ADMIN_BEST_SELLERS.no_products"
        emptyIcon="trophy-outline"
      >
        @for (entry of entries.visible(); track entry.id) {
          <app-resource-row
            [name]="entry.data.prodName"
            [image]="entry.data.coverPic"
            [active]="entry.data.status === false ? false : undefined"
            [actions]="[
              { label: 'SHARED.delete', run: () => deleteBestSellerProduct(entry.id), destructive: true },
            ]"
          />
        }
      </app-resource-list>
    </app-admin-page>
  `,
})
export default class AdminBestSellersPage {
  protected readonly actions = inject(AdminActions);
  private readonly bus = screenBus('admin-best-sellers-page');
  protected readonly modals = inject(ModalPages);
  private readonly service = inject(BestSellersService);

  protected readonly isActive = serverValue<boolean>();
  protected readonly entries = new ResourceList({
    request: ['best-sellers:getBestSellers'],
    rows: 'best-sellers:publishBestSellers',
    empty: 'best-sellers:noBestSellers',
    stop: ['best-sellers:removeSubscriptions'],
    reorder: ({ id }, sortedAt) => this.service.updateBestSellersPosition(id, sortedAt),
  });

  constructor() {
    this.bus.on('best-sellers:publishBestSellersActiveStatus', status =>
      this.isActive.set(!!status.isActive),
    );
    // Requested with each list, so that both arrive together, also when a failed request is tried again.
    this.bus.on('best-sellers:getBestSellers', () =>
      this.bus.publish('best-sellers:getBestSellersActiveStatus'),
    );
    this.bus.publish('best-sellers:getBestSellersActiveStatus');
  }

  protected deleteBestSellerProduct(id: string): void {
    void this.actions.delete({
      confirm: 'ADMIN_BEST_SELLERS.delete_best_seller_alert_msg',
      run: () => this.actions.send('best-sellers:deleteBestSellerProduct', id),
      done: 'ADMIN_BEST_SELLERS.product_deleted_from_best_seller_successfully',
    });
  }
}
