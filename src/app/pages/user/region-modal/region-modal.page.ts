import { Component, computed, inject, input, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { cleanPincode, pincodeKeyboard } from '#domain/delivery/typed-pincode';
import type { Region } from '#domain/region/region';
import { parseTypedPincode, servesPincode } from '#domain/region/region-pincode';
import type { SelectedRegion } from '#domain/region/selected-region';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonFooter, IonToolbar } from '#app/platform/ionic';
import { IonInput, IonSelect, IonSelectOption } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { LocalStore } from '#app/platform/storage/local-store';

/** Modal in which the customer selects a delivery region. Saves and returns the selection. */
@Component({
  selector: 'app-region-modal',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonInput,
    IonSelect,
    IonSelectOption,
    IonToolbar,
    ModalHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './region-modal.page.html',
  styleUrl: './region-modal.page.css',
})
export default class RegionModalPage {
  readonly regions = input<readonly WithId<Region>[]>([]);
  /** Whether the modal can be closed without making a selection. */
  readonly closeIcon = input(false);
  /** Whether the previously selected region is no longer available. */
  readonly isRegionDeleted = input(false);
  readonly regionType = input('pincodes');

  protected readonly regionId = signal('');
  protected readonly pincode = signal('');
  protected readonly deliveryNotAvailable = signal(false);
  /** Undefined if no region is selected or the selected one was deleted. */
  protected readonly region = computed(() => this.regions().find(({ id }) => id === this.regionId()));
  protected readonly disableApply = computed(() => {
    const region = this.region();
    return !region || (!!region.pincodes?.length && !parseTypedPincode(region, this.pincode()));
  });

  private readonly closeModal = modalCloser();
  private readonly currencyCode = inject(ConfigService).environment.currencyCode;
  protected readonly pincodeKeyboard = pincodeKeyboard(this.currencyCode);
  private readonly store = inject(LocalStore);

  async ionViewWillEnter(): Promise<void> {
    const stored = await this.store.get('region');
    if (stored) this.regionId.set(stored.id);
  }

  protected addRegion(regionId: string): void {
    this.regionId.set(regionId);
    this.deliveryNotAvailable.set(false);
  }

  protected onPincodeInput(field: IonInput): void {
    this.pincode.set(cleanPincode(String(field.value), this.currencyCode));
    field.value = this.pincode();
    this.deliveryNotAvailable.set(false);
  }

  protected async apply(): Promise<void> {
    const region = this.region()!;
    if (!servesPincode(region, this.pincode())) {
      this.deliveryNotAvailable.set(true);
      return;
    }
    const { id, name, vendorId = null } = region;
    const pincode = parseTypedPincode(region, this.pincode()) ?? null;
    const selected: SelectedRegion = { id, name, pincode, vendorId };
    await this.store.set('region', selected);
    await this.closeModal(selected);
  }
}
