import { Component, inject, input } from '@angular/core';
import type { ListedVendor } from '#domain/vendor/vendor';
import { IonSkeletonText } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { asyncComputed } from '#app/platform/signals/async-computed';
import { VendorNavigation } from '#app/services/vendor/vendor-navigation';
import { VendorService } from '#app/services/vendor/vendor.service';
import { AvailableVendors } from '#app/services/vendor/available-vendors';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';
import { LocalNumberPipe } from '../ui/pipes/local-number.pipe.ts';

/** A grid of vendors. If vendors are filtered by distance, it updates with the customer's location. */
@Component({
  selector: 'app-widget-vendors',
  imports: [ImagePreloaderDirective, IonSkeletonText, LocalNumberPipe, TranslatePipe],
  template: `
    @if (title()) {
      <h2>
        <bdi>{{ title() }}</bdi>
      </h2>
    }
    @if (!vendors()) {
      <div class="tiles">
        @for (skeleton of [1, 2]; track skeleton) {
          <div class="tile">
            <ion-skeleton-text animated class="image" />
            <p><ion-skeleton-text animated /></p>
          </div>
        }
      </div>
    } @else if (vendors()!.length) {
      <div class="tiles">
        @for (vendor of vendors(); track vendor.id) {
          <button type="button" class="tile" (click)="open(vendor)">
            <img class="image" [targetSource]="imageUrl(vendor)" alt="" />
            <p>
              <bdi>{{ (vendor.displayName || vendor.name).trim() }}</bdi>
              @if (vendor.distance !== undefined) {
                <small>
                  {{ 'CO_WIDGET_VENDOR.distance' | translate: { km: (vendor.distance | localNumber: 1) } }}
                </small>
              }
            </p>
          </button>
        }
      </div>
    } @else {
      <p class="none">{{ 'CO_WIDGET_VENDOR.no_vendors' | translate: { title: title() } }}</p>
    }
  `,
  styleUrl: './widget-vendors.component.css',
})
export class WidgetVendorsComponent {
  readonly ids = input.required<readonly string[]>();
  readonly title = input('');

  private readonly vendorNavigation = inject(VendorNavigation);
  private readonly availableVendors = inject(AvailableVendors);
  private readonly vendorService = inject(VendorService);

  protected readonly vendors = asyncComputed(() => {
    this.vendorService.userPlace(); // tracked, so that the list reloads on a change
    return this.vendorService.vendorSettings() && this.availableVendors.getVendors(this.ids());
  });

  protected readonly imageUrl = ({ image }: ListedVendor) =>
    image?.mob || image?.url || 'assets/img/img-preloader.png';

  protected open({ id, name, displayName, sections }: ListedVendor): void {
    void this.vendorNavigation.open({ vendorId: id, vendorName: displayName || name }, !!sections?.length);
  }
}
