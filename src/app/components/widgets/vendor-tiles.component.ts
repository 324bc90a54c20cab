import { DecimalPipe } from '@angular/common';
import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { ListedVendor } from '#domain/vendor/vendor';
import { IonSkeletonText } from '#app/platform/ionic';
import { asyncComputed } from '#app/platform/signals/async-computed';
import { VendorNavigation } from '#app/services/vendor/vendor-navigation';
import { VendorService } from '#app/services/vendor/vendor.service';
import { AvailableVendors } from '#app/services/vendor/available-vendors';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';

/** The sellers in the shop. Where it sells by distance they change with the shopper's place. */
@Component({
  selector: 'app-vendor-tiles',
  imports: [DecimalPipe, ImagePreloaderDirective, IonSkeletonText, TranslatePipe],
  template: `
    @if (title()) {
      <h2>
        <bdi>{{ title() }}</bdi>
      </h2>
    }
    @if (!vendors()) {
      <div class="tiles">
        @for (place of [1, 2]; track place) {
          <div class="tile">
            <ion-skeleton-text animated class="picture" />
            <p><ion-skeleton-text animated /></p>
          </div>
        }
      </div>
    } @else if (vendors()!.length) {
      <div class="tiles">
        @for (vendor of vendors(); track vendor.id) {
          <button type="button" class="tile" (click)="open(vendor)">
            <img class="picture" [targetSource]="pictureOf(vendor)" alt="" />
            <p>
              <bdi>{{ (vendor.displayName || vendor.name).trim() }}</bdi>
              @if (vendor.distance !== undefined) {
                <small class="amount">{{ vendor.distance | number: '1.0-1' }} kms</small>
              }
            </p>
          </button>
        }
      </div>
    } @else {
      <p class="none">{{ 'CO_WIDGET_VENDOR.no_vendors' | translate: { title: title() } }}</p>
    }
  `,
  styleUrl: './vendor-tiles.component.css',
})
export class VendorTilesComponent {
  readonly ids = input.required<readonly string[]>();
  readonly title = input('');

  private readonly entrance = inject(VendorNavigation);
  private readonly offers = inject(AvailableVendors);
  private readonly shop = inject(VendorService);

  protected readonly vendors = asyncComputed(() => {
    this.shop.vendorSettings(); // with it, and with the shopper's place, the answer changes
    this.shop.userPlace();
    return this.offers.getVendors(this.ids());
  });

  protected readonly pictureOf = ({ image }: ListedVendor) =>
    image?.mob || image?.url || 'assets/img/img-preloader.png';

  protected open({ id, name, displayName, sections }: ListedVendor): void {
    void this.entrance.open({ vendorId: id, vendorName: displayName || name }, !!sections?.length);
  }
}
