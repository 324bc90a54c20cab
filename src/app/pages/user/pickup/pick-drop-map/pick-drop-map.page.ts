import { formatDate } from '@angular/common';
import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { formatAddress } from '#domain/order/destination';
import { PICKUP_GRACE_MS, suggestPickupTime } from '#domain/pick-drop/pickup-time';
import type { LatLng } from '#domain/places/geocoding';
import { DateFieldComponent } from '#app/components/ui/date-field/date-field.component';
import { findExcessLength } from '#app/components/ui/field-error/excess-length';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { MapComponent, type Pin } from '#app/components/ui/map/map.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { SelectButtonComponent } from '#app/components/ui/select-button/select-button.component';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonFooter, IonIcon, IonSpinner, IonToolbar } from '#app/platform/ionic';
import { IonInput, IonTextarea } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { needsPincodeSignal } from '#app/services/shared/needs-pincode-signal';
import { statesSignal } from '#app/services/shared/states-signal';

/** With the city, state and pincode, the address may have 500 characters. */
const MAX_ADDRESS_LENGTH = 300;

/** The modal's result. */
export interface PickDropLocation {
  address: { address: string; city: string; state: string; pincode: string };
  latLng: LatLng;
  /** ISO 8601 in the device's time, "2026-12-26T09:05:00". Only its date counts. */
  pickupDate: string;
  /** In the same format. Only its time counts. Missing for the drop address. */
  pickupTime?: string;
}

/** A modal that asks for the pickup or the drop address of a parcel, and places it on a map. */
@Component({
  selector: 'app-pick-drop-map',
  imports: [
    DateFieldComponent,
    FieldErrorComponent,
    FormsModule,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonSpinner,
    IonTextarea,
    IonToolbar,
    MapComponent,
    ModalHeaderComponent,
    SelectButtonComponent,
    TranslatePipe,
  ],
  templateUrl: './pick-drop-map.page.html',
  styleUrl: './pick-drop-map.page.css',
})
export default class PickDropMapPage {
  readonly choice = input<'pickup' | 'drop'>('pickup');
  /** The state that the address must be in. Empty for any state. */
  readonly pickupState = input('');

  private readonly clock = inject(ServerClock);
  private readonly close = modalCloser();
  private readonly config = inject(ConfigService);
  protected readonly connections = inject(ShopConnections);
  private readonly delivery = inject(DeliveryService);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly mapElement = viewChild<MapComponent, ElementRef<HTMLElement>>(MapComponent, {
    read: ElementRef,
  });
  private isPinDragged = false;

  /** Whether the customer checks the address on a map. Otherwise it is located when the form is done. */
  protected readonly hasMapStep = computed(() => this.connections.hasMap() !== false);
  protected readonly address = linkedSignal(() => ({
    address: '',
    city: '',
    state: this.pickupState(),
    pincode: '',
  }));
  protected readonly hasStates = statesSignal();
  protected readonly needsPincode = needsPincodeSignal();
  protected readonly isComplete = computed(() => {
    const { address, city, pincode, state } = this.address();
    const required = [
      ...[address, city],
      ...(this.needsPincode() === false ? [] : [pincode]),
      ...(this.hasStates() === false ? [] : [state]),
    ];
    return required.every(text => text.trim());
  });
  protected readonly today = formatDate(this.clock.now(), 'yyyy-MM-dd', 'en');
  protected readonly pickupDate = signal(formatDate(this.clock.now(), 'yyyy-MM-ddTHH:mm:ss', 'en'));
  protected readonly pickupTime = signal('');
  protected readonly suggestedTime = formatDate(
    suggestPickupTime(this.clock.now()),
    'yyyy-MM-ddTHH:mm:ss',
    'en',
  );
  protected readonly error = signal<FieldError<'address' | 'time' | 'map'> | undefined>(undefined);
  protected readonly pendingStep = signal<'locating' | 'closing' | undefined>(undefined);
  /** The position of the typed address. */
  protected readonly located = signal<Pin['at'] | undefined>(undefined);
  private readonly pinPosition = linkedSignal(this.located);
  protected readonly pins = computed((): Pin[] => {
    const at = this.pinPosition();
    const image = this.config.environment.destinationMarkerUrl;
    return at ? [{ id: 'address', at, image, size: 44, draggable: true, dropsIn: true }] : [];
  });
  protected readonly pointsInView = computed(() => {
    const at = this.located();
    return at ? [at] : [];
  });

  constructor() {
    void this.connections.load();
    afterRenderEffect(() => {
      if (this.located()) this.mapElement()?.nativeElement.scrollIntoView({ behavior: 'smooth' });
    });
  }

  protected change(fields: Partial<PickDropLocation['address']>): void {
    this.address.update(address => ({ ...address, ...fields }));
    this.error.update(error => (error && error.field in fields ? undefined : error));
  }

  protected async chooseState(): Promise<void> {
    if (this.pickupState())
      return this.dialogs.presentAlert(this.labels.labels.PICK_AND_DROP_MAP.state_and_city_same);
    const chosen: { state: string } | undefined = await this.modalPages.open('states-modal', {
      backdropDismiss: false,
    });
    if (chosen) this.change({ state: chosen.state });
  }

  /** Returns whether the typed address was found. */
  protected async locate(): Promise<boolean> {
    if (this.pendingStep() || this.isAddressTooLong()) return false;
    this.pendingStep.set('locating');
    this.error.set(undefined);
    const response = await this.delivery.getLatLngFromAddress(this.address());
    this.pendingStep.set(undefined);
    const position = response?.results[0]?.geometry.location;
    if (position) this.located.set([position.lat, position.lng]);
    else
      this.error.set({ field: 'map', message: this.labels.labels.PICK_AND_DROP_MAP.please_try_again_later });
    return !!position;
  }

  protected movePin(at: Pin['at']): void {
    this.isPinDragged = true;
    this.pinPosition.set(at);
  }

  protected async done(): Promise<void> {
    const message = this.choice() === 'pickup' ? this.findTimeError() : undefined;
    if (message) return this.error.set({ field: 'time', message });
    if (this.pendingStep() || this.isAddressTooLong()) return;
    if (!this.hasMapStep() && !(await this.locate())) return;
    this.pendingStep.set('closing');
    const [lat, lng] = this.pinPosition()!;
    const latLng = { lat, lng };
    const response = this.isPinDragged ? await this.delivery.getAddressFromLatLng(latLng) : undefined;
    // The agent drives to the pin, so the typed address will do if the pin has none.
    const wholeAddress = response?.results[0]?.formatted_address ?? formatAddress(this.address());
    await this.close({
      address: { ...this.address(), address: wholeAddress },
      latLng,
      pickupDate: this.pickupDate(),
      pickupTime: this.pickupTime() || undefined,
    } satisfies PickDropLocation);
  }

  private isAddressTooLong(): boolean {
    const message = findExcessLength(this.labels, this.address().address, MAX_ADDRESS_LENGTH);
    if (message) this.error.set({ field: 'address', message });
    return !!message;
  }

  private findTimeError(): string | undefined {
    const { PICK_AND_DROP, PICK_AND_DROP_MAP } = this.labels.labels;
    if (!this.pickupTime()) return PICK_AND_DROP_MAP.please_select_pickup_time;
    const chosen = new Date(`${this.pickupDate().slice(0, 10)}T${this.pickupTime().slice(11, 16)}`);
    const hasPassed = chosen.getTime() < this.clock.now().getTime() - PICKUP_GRACE_MS;
    return hasPassed ? PICK_AND_DROP.pickup_time_passed : undefined;
  }
}
