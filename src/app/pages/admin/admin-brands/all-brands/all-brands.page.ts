import { Component, inject } from '@angular/core';
import type { Brand } from '#domain/brand/brand';
import type { WithId } from '#domain/cloud/values';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { NavController } from '#app/platform/ionic';
import { BrandsService } from '#app/services/brands/brands.service';

/** All brands, in the order in which customers see them. */
@Component({
  selector: 'app-all-brands',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page menu heading="ALL_BRANDS.header_text" addLabel="SHARED.add_new" (add)="edit()">
      <app-resource-list [list]="brands" emptyText="ALL_BRANDS.no_brands" emptyIcon="pricetag-outline">
        @for (brand of brands.visible(); track brand.id) {
          <app-resource-row
            [name]="brand.name"
            [image]="brand.image"
            [active]="brand.status"
            [actions]="[
              { label: 'SHARED.edit', run: () => edit(brand) },
              { label: 'SHARED.delete', run: () => delete(brand), destructive: true },
            ]"
            (open)="edit(brand)"
          />
        }
      </app-resource-list>
    </app-admin-page>
  `,
})
export default class AllBrandsPage {
  private readonly actions = inject(AdminActions);
  private readonly navigation = inject(NavController);
  private readonly service = inject(BrandsService);

  protected readonly brands = new ResourceList({
    request: ['brands:getAllBrandsForAdmin'],
    rows: 'brands:publishAllBrandsForAdmin',
    empty: 'brands:noBrandAvailableForAdmin',
    stop: ['brands:removeBrandsSubs'],
    reorder: ({ id }, sortedAt) => this.service.updateBrandsPosition(id, sortedAt),
  });

  protected edit(brandData?: WithId<Brand>): void {
    void this.navigation.navigateForward('add-brand', { state: { brandData } });
  }

  protected delete({ id, name }: WithId<Brand>): void {
    void this.actions.delete({
      confirm: 'ALL_BRANDS.delete_brand_alert_msg',
      name,
      progress: 'ALL_BRANDS.deleting_brand',
      run: () => this.actions.send('brands:deleteBrand', id),
      done: 'ALL_BRANDS.brand_deleted_successfully',
    });
  }
}
