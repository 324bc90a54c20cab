import { Component, inject, input, resource } from '@angular/core';
import type { ListedVendor } from '#domain/vendor/vendor';
import { IonSkeletonText } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { VendorNavigation } from '#app/services/vendor/vendor-navigation';
import { VendorService } from '#app/services/vendor/vendor.service';
import { AvailableVendors } from '#app/services/vendor/available-vendors';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';
import { LoadingStateComponent } from '../ui/loading-state/loading-state.component.ts';
import { LocalNumberPipe } from '../ui/pipes/local-number.pipe.ts';

/** A grid of vendors. If vendors are filtered by distance, it updates with the customer's location. */
@Component({
  selector: 'app-widget-vendors',
  imports: [ImagePreloaderDirective, IonSkeletonText, LoadingStateComponent, LocalNumberPipe, TranslatePipe],
  template: `
    @if (title()) {
      <h2>
        <bdi>{{ title() }}</bdi>
      </h2>
    }
    @if (!vendors.hasValue()) {
      <app-loading-state [failed]="vendors.status() === 'error'" (retry)="vendors.reload()">
        <div class="tiles">
          @for (skeleton of [1, 2]; track skeleton) {
            <div class="card tile">
              <ion-skeleton-text animated class="image" />
              <p><ion-skeleton-text animated /></p>
            </div>
          }
        </div>
      </app-loading-state>
    } @else if (vendors.value().length) {
      <div class="tiles">
        @for (vendor of vendors.value(); track vendor.id) {
          <button type="button" class="card tile" (click)="open(vendor)">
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

  protected readonly vendors = resource({
    // The location is read so that the list reloads when it changes.
    params: () =>
      this.vendorService.vendorSettings() && { ids: this.ids(), place: this.vendorService.userPlace() },
    loader: ({ params }) => this.availableVendors.getVendors(params.ids),
  });

  protected readonly imageUrl = ({ image }: ListedVendor) =>
    image?.mob || image?.url || 'assets/img/img-preloader.png';

  protected open({ id, name, displayName, sections }: ListedVendor): void {
    void this.vendorNavigation.open({ vendorId: id, vendorName: displayName || name }, !!sections?.length);
  }
}
