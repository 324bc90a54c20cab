import { Component, computed, inject, input, resource, signal } from '@angular/core';
import {
  MAX_PLACE_QUERY_LENGTH,
  MIN_PLACE_QUERY_LENGTH,
  type PlaceSuggestion,
} from '#domain/places/place-suggestion';
import type { UserPlace } from '#domain/vendor/vendor';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { ShopLogoComponent } from '#app/components/ui/shop-logo/shop-logo.component';
import { Connectivity } from '#app/platform/cloud/connectivity';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonIcon,
  IonItem,
  IonLabel,
  IonList,
  IonSpinner,
  IonToolbar,
} from '#app/platform/ionic';
import { IonInput } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { MapsService } from '#app/services/maps/maps.service';
import { VendorService } from '#app/services/vendor/vendor.service';

/** A modal in which the customer chooses where to deliver to, in a shop that lists its vendors by distance. */
@Component({
  selector: 'app-place-modal',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonLabel,
    IonList,
    IonSpinner,
    IonToolbar,
    ModalHeaderComponent,
    ShopLogoComponent,
    TranslatePipe,
  ],
  templateUrl: './place-modal.page.html',
  styleUrl: './place-modal.page.css',
})
export default class PlaceModalPage {
  /** With "showClose", the customer can leave without choosing. */
  readonly action = input('');

  protected readonly connectivity = inject(Connectivity);
  private readonly close = modalCloser();
  private readonly maps = inject(MapsService);
  private readonly vendors = inject(VendorService);

  protected readonly maxQueryLength = MAX_PLACE_QUERY_LENGTH;
  protected readonly query = signal('');
  protected readonly suggestions = resource({
    params: () => (this.query().length < MIN_PLACE_QUERY_LENGTH ? undefined : this.query()),
    loader: ({ params }) => this.maps.suggestPlaces(params),
  });
  /** The suggestion that was tapped last. */
  protected readonly tapped = signal<PlaceSuggestion | undefined>(undefined);
  protected readonly position = resource({
    params: this.tapped,
    loader: ({ params }) => this.maps.getPlacePosition(params.placeId),
  });
  protected readonly userPlace = computed((): UserPlace | undefined => {
    const [tapped, position] = [this.tapped(), this.position.hasValue() && this.position.value()];
    return tapped && position ? { place: tapped.name, lat: position.lat, lng: position.lng } : undefined;
  });
  /** Offline, a search waits for the connection instead of failing. */
  protected readonly hasFailed = computed(
    () =>
      [this.suggestions.status(), this.position.status()].includes('error') ||
      (this.connectivity.isOffline() && !this.userPlace()),
  );

  /** A new search drops the choice, so that Save never stores a place that is no longer on the screen. */
  protected search(text: string | null | undefined): void {
    this.query.set(text?.trim() ?? '');
    this.tapped.set(undefined);
  }

  protected retry(): void {
    (this.suggestions.error() ? this.suggestions : this.position).reload();
  }

  protected saveLocation(): void {
    const place = this.userPlace();
    if (!place) return;
    void this.vendors.saveLocation(place);
    void this.close();
  }
}
