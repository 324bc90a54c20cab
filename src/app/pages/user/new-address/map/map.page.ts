import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { MapComponent, type Pin } from '#app/components/ui/map/map.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { ConfigService } from '#app/platform/config/config.service';
import { DeviceLocation } from '#app/platform/device/device-location';
import { IonButton, IonContent, IonFooter, IonIcon, IonSpinner, IonToolbar } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** Used when the device position is unavailable. */
const FALLBACK_POSITION = { lat: 37.419857, lng: -122.078827 };

/** Reverse geocoding counts as failed after this long. */
const GEOCODING_TIMEOUT_MS = 10_000;

/** The pin's popup text, which is not translated. */
const pinPopup = { heading: 'Order will be delivered here', text: 'Place the pin accurately on the map' };

/** A modal that returns the address at the pin, or undefined when cancelled. */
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
  /** The map's initial center; undefined until the device position is known. */
  protected readonly center = signal<Pin['at'] | undefined>(undefined);
  /** The pin's position after it has been dragged. */
  protected readonly moved = signal<Pin['at'] | undefined>(undefined);
  protected readonly pins = computed((): Pin[] => {
    const at = this.moved() ?? this.center();
    if (!at) return [];
    const image = this.config.environment.destinationMarkerUrl;
    return [{ id: 'delivery', at, image, size: 44, draggable: true, dropsIn: true, ...pinPopup }];
  });

  private readonly closeModal = modalCloser();
  private readonly config = inject(ConfigService);
  private readonly delivery = inject(DeliveryService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly position = inject(DeviceLocation);

  constructor() {
    void this.position
      .read()
      .catch(() => FALLBACK_POSITION)
      // Delayed, because rendering the map during the modal's animation makes it stutter.
      .then(({ lat, lng }) => setTimeout(() => this.center.set([lat, lng]), 500));
  }

  protected async saveAddress(): Promise<void> {
    const [pin] = this.pins();
    if (!pin) return;
    void this.dialogs.presentLoading(GEOCODING_TIMEOUT_MS);
    const [lat, lng] = pin.at;
    const response = await Promise.race([
      this.delivery.getAddressFromLatLng({ lat, lng }),
      new Promise<undefined>(resolve => setTimeout(resolve, GEOCODING_TIMEOUT_MS)),
    ]);
    await this.dialogs.dismissLoading();
    if (this.destroyRef.destroyed) return; // closed in the meantime
    const address = response?.results[0]?.formatted_address;
    if (address) void this.closeModal(address);
    else void this.dialogs.presentAlert(this.labels.labels.NEW_ADDRESS.error_in_getting_address);
  }
}
