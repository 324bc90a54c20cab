import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { IonButton, IonContent, IonFooter, IonIcon, IonSpinner, IonToolbar } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { MapComponent, type Pin } from '../../../../components/map/map.component.ts';
import { ModalHeaderComponent } from '../../../../components/modal-header/modal-header.component.ts';
import { ConfigService } from '../../../../platform/config/config.service.ts';
import { Position } from '../../../../platform/device/position.ts';
import { LabelService } from '../../../../platform/labels/label.service.ts';
import { modalCloser } from '../../../../platform/navigation/modal-closer.ts';
import { DeliveryService } from '../../../../services/delivery/delivery.service.ts';
import { SharedService } from '../../../../services/shared/shared.service.ts';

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
  private readonly position = inject(Position);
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
    await this.shared.endLoading();
    const address = answer?.results[0]?.formatted_address;
    if (address) void this.closeModal(address);
    else void this.shared.presentAlert(this.labels.labels.NEW_ADDRESS.error_in_getting_address);
  }
}
