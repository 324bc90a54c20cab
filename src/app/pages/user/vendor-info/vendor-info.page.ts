import { Component, computed, inject, resource, type ResourceRef } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { keepShownSections, type ShownSections } from '#domain/page/resolved-section';
import type { Vendor } from '#domain/vendor/vendor';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { SectionsPageComponent } from '#app/components/widgets/sections-page.component';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { IonButton } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState, routeRecordId } from '#app/platform/navigation/navigation-state';
import { SharedProducts } from '#app/services/shared/shared-products';
import { VendorNavigation } from '#app/services/vendor/vendor-navigation';
import { VendorService } from '#app/services/vendor/vendor.service';
import { WidgetsService } from '#app/services/widgets/widgets.service';

interface VendorPage extends ShownSections {
  vendor?: WithId<Vendor>;
}

/** A vendor's own page. Without a vendor id it shows the page of the signed-in vendor. */
@Component({
  selector: 'app-vendor-info',
  imports: [ImagePreloaderDirective, IonButton, SectionsPageComponent, TranslatePipe],
  host: { class: 'wide-page' },
  template: `
    <app-sections-page embedded [heading]="vendorName()" [page]="page">
      @if (page.value()?.vendor; as vendor) {
        <div class="card vendor">
          @if (vendor.image; as image) {
            <img [targetSource]="image.mob || image.url" alt="" width="56" height="56" />
          }
          <h2>
            <bdi>{{ vendorName() }}</bdi>
          </h2>
          <ion-button size="small" fill="outline" (click)="openProducts(vendor)">
            {{ 'SIDEMENU.products' | translate }}
          </ion-button>
        </div>
      }
    </app-sections-page>
  `,
  styles: `
    .vendor {
      display: flex;
      align-items: center;
      gap: var(--space-m);
      margin-block-end: var(--space-l);
      padding: var(--space-m);
    }
    img {
      border-radius: var(--radius-m);
      background: var(--color-background);
      object-fit: contain;
    }
    h2 {
      flex: 1;
      margin: 0;
      font-size: var(--text-l);
      font-weight: 700;
      overflow-wrap: anywhere;
    }
  `,
})
export default class VendorInfoPage {
  private readonly isOffline = inject(Connectivity).isOffline;
  private readonly products = inject(SharedProducts);
  private readonly vendorNavigation = inject(VendorNavigation);
  private readonly vendors = inject(VendorService);
  private readonly widgets = inject(WidgetsService);
  private readonly state = navigationState<'vendor-info'>();
  private readonly vendorId = this.state?.vendorId ?? routeRecordId();

  protected readonly page: ResourceRef<VendorPage | undefined> = resource({
    loader: async () => {
      const vendor = await this.vendors.getVendorData(this.vendorId);
      const loaded = vendor && (await this.widgets.getVendorSections(vendor));
      const shown = this.page.value();
      return { vendor: vendor ?? shown?.vendor, ...keepShownSections(loaded, shown?.sections) };
    },
  });
  protected readonly vendorName = computed(() => {
    const vendor = this.page.value()?.vendor;
    return this.state?.vendorName || vendor?.displayName || vendor?.name || '';
  });

  ionViewWillEnter(): void {
    void this.products.refreshPricingContext();
    if (!this.page.isLoading() && !this.isOffline()) this.page.reload();
  }

  protected openProducts({ id }: WithId<Vendor>): void {
    void this.vendorNavigation.open({ vendorId: id, vendorName: this.vendorName() }, false);
  }
}
