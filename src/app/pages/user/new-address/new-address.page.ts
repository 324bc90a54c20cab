import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonIcon,
  IonInput,
  IonItem,
  IonList,
  IonSpinner,
  IonTextarea,
  IonToggle,
  IonToolbar,
  NavController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { StateCode } from '#domain/region/state-code';
import type { Address } from '#domain/user/address';
import { activePageBus } from '#app/bus/screen-bus';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { ConfigService } from '#app/platform/config/config.service';
import { LabelService } from '#app/platform/labels/label.service';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { SharedService } from '#app/services/shared/shared.service';
import { UserService } from '#app/services/user/user.service';
import { firstMissing, isPincodeTooShort } from './address-fields.ts';
import { hasDefaultSwitch, nextScreen, saveLabel, type AddressFlow } from './address-flow.ts';

/** The time of a save is known when it happens. */
type Draft = Omit<Address, 'createdAt'>;

type SavedMessage = 'address_saved_successfully' | 'address_edited_successfully';

const emptyDraft: Draft = {
  name: '',
  address: '',
  city: '',
  state: '',
  stateCode: '',
  pincode: '',
  phoneNo: '',
  defaultAddress: true,
  lat: null,
  lng: null,
};

/** Milliseconds for which a save keeps the form covered. */
const patience = 10_000;

/** Makes a new address or changes a saved one, and leads on to where the shopper was heading. */
@Component({
  selector: 'app-new-address',
  imports: [
    FormsModule,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonList,
    IonSpinner,
    IonTextarea,
    IonToggle,
    IonToolbar,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './new-address.page.html',
  styleUrl: './new-address.page.css',
})
export default class NewAddressPage {
  private readonly journey = navigationState<AddressFlow>() ?? { type: 'shipping' };
  protected readonly isEdit = !!this.journey.addressData;
  protected readonly saveLabel = saveLabel(this.journey);
  protected readonly hasDefaultSwitch = hasDefaultSwitch(this.journey);
  /** A copy, so that the list stays as it is for somebody who goes back without saving. */
  protected readonly address = signal<Draft>({ ...(this.journey.addressData ?? emptyDraft) });

  protected readonly isSaving = signal(false);

  private readonly bus = activePageBus('new-address-page');
  private readonly config = inject(ConfigService);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly shared = inject(SharedService);
  private readonly users = inject(UserService);

  ionViewWillEnter(): void {
    this.isSaving.set(false);
    this.bus.on('user:newAddressSaved', () => this.goOn('address_saved_successfully'));
    this.bus.on('user:addressEditSuccess', () => this.goOn('address_edited_successfully'));
    this.bus.onFailure('user:saveNewAddress', () => this.tellFailure());
    this.bus.onFailure('user:editSavedAddress', () => this.tellFailure());
    if (!this.isEdit) this.change({ phoneNo: this.users.getPhoneNo() });
  }

  protected change(fields: Partial<Draft>): void {
    this.address.update(address => ({ ...address, ...fields }));
  }

  /** The position belonged to the former text. */
  protected addressChange(address: string): void {
    if (address !== this.address().address) this.change({ address, lat: null, lng: null });
  }

  protected getPincodeHeading(): string {
    return this.config.environment.currencyCode === 'INR'
      ? 'NEW_ADDRESS.pincode'
      : 'NEW_ADDRESS.state_area_code';
  }

  protected isPincodeValid(): boolean {
    return !isPincodeTooShort(this.address().pincode, this.config.environment.currencyCode);
  }

  protected async showMapModal(): Promise<void> {
    const address = await this.modalPages.ask<string>('map');
    if (address) this.addressChange(address);
  }

  protected async openStateModal(): Promise<void> {
    const chosen = await this.modalPages.ask<StateCode>('states-modal');
    if (chosen) this.change({ state: chosen.state, stateCode: chosen.code });
  }

  protected async save(): Promise<void> {
    const missing = firstMissing(this.address());
    if (missing) return this.shared.presentAlert(this.labels.labels.NEW_ADDRESS[missing]);
    if (this.isSaving()) return; // a second tap
    this.isSaving.set(true);
    await this.shared.presentLoading(patience);

    const { addressData, type } = this.journey;
    const address = { ...this.address(), createdAt: new Date() };
    if (addressData) this.bus.publish('user:editSavedAddress', { ...address, id: addressData.id }, type);
    else this.bus.publish('user:saveNewAddress', address, type);
  }

  private async goOn(message: SavedMessage): Promise<void> {
    await this.shared.dismissLoading();
    const next = nextScreen(this.journey);
    // In place of this page: on the way back, its form would save the address a second time.
    if (next) return void (await this.navigation.navigateForward(next, { replaceUrl: true }));
    const { NEW_ADDRESS, SHARED } = this.labels.labels;
    await this.shared.presentDialog({
      message: NEW_ADDRESS[message],
      backdropDismiss: false, // it would leave the saved form behind
      buttons: [SHARED.ok],
    });
    await this.navigation.navigateRoot('user-addresses');
  }

  private async tellFailure(): Promise<void> {
    this.isSaving.set(false);
    await this.shared.presentFailure();
  }
}
