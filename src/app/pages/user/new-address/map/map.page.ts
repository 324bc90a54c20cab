import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { IonButton, IonContent, IonFooter, IonIcon, IonSpinner, IonToolbar } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { MapComponent, type Pin } from '#app/components/ui/map/map.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { ConfigService } from '#app/platform/config/config.service';
import { DeviceLocation } from '#app/platform/device/device-location';
import { LabelService } from '#app/platform/labels/label.service';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { SharedService } from '#app/services/shared/shared.service';

/** For phones that do not tell where they are. */
const fallback = { lat: 37.419857, lng: -122.078827 };

/** Milliseconds after which a look-up without an answer counts as failed. */
const patience = 10_000;

/** The same in every language. */
const explanation = { heading: 'Order will be delivered here', text: 'Place the pin accurately on the map' };

/** A modal that gives back the address at the pin, or nothing. */
@Component({
  selector: 'app-map',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonSpinner,
    IonToolbar,
    MapComponent,
    ModalHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './map.page.html',
  styleUrl: './map.page.css',
})
export default class MapPage {
  /** Where the map opens; there is none before that is known. */
  protected readonly centre = signal<Pin['at'] | undefined>(undefined);
  /** The pin's place once it was moved. */
  protected readonly moved = signal<Pin['at'] | undefined>(undefined);
  protected readonly pins = computed((): Pin[] => {
    const at = this.moved() ?? this.centre();
    if (!at) return [];
    const image = this.config.environment.destinationMarkerUrl;
    return [{ id: 'delivery', at, image, size: 44, draggable: true, dropsIn: true, ...explanation }];
  });

  private readonly closeModal = modalCloser();
  private readonly config = inject(ConfigService);
  private readonly delivery = inject(DeliveryService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly labels = inject(LabelService);
  private readonly position = inject(DeviceLocation);
  private readonly shared = inject(SharedService);

  constructor() {
    void this.position
      .read()
      .catch(() => fallback)
      // A map that is built while the modal still slides in stutters.
      .then(({ lat, lng }) => setTimeout(() => this.centre.set([lat, lng]), 500));
  }

  protected async saveAddress(): Promise<void> {
    const [pin] = this.pins();
    if (!pin) return;
    void this.shared.presentLoading(patience);
    const [lat, lng] = pin.at;
    const answer = await Promise.race([
      this.delivery.getAddressFromLatLng({ lat, lng }),
      new Promise<undefined>(resolve => setTimeout(resolve, patience)),
    ]);
    if (this.destroyRef.destroyed) return; // closed in the meantime
    await this.shared.dismissLoading();
    const address = answer?.results[0]?.formatted_address;
    if (address) void this.closeModal(address);
    else void this.shared.presentAlert(this.labels.labels.NEW_ADDRESS.error_in_getting_address);
  }
}
