import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { isPincodeTooShort } from '#domain/delivery/typed-pincode';
import type { StateCode } from '#domain/region/state-code';
import type { Address } from '#domain/user/address';
import { activePageBus } from '#app/bus/screen-bus';
import { type FieldError, FieldErrorComponent } from '#app/components/ui/field-error/field-error.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { SelectButtonComponent } from '#app/components/ui/select-button/select-button.component';
import { ConfigService } from '#app/platform/config/config.service';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonIcon,
  IonItem,
  IonList,
  IonSpinner,
  IonToolbar,
  NavController,
} from '#app/platform/ionic';
import { IonInput, IonTextarea, IonToggle } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { needsPincodeSignal } from '#app/services/shared/needs-pincode-signal';
import { statesSignal } from '#app/services/shared/states-signal';
import { UserService } from '#app/services/user/user.service';
import { findMissingField } from './address-fields.ts';
import { hasDefaultSwitch, nextScreen, saveLabel } from './address-flow.ts';

/** `createdAt` is set when the address is saved. */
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

const placeFields = ['address', 'city', 'state', 'stateCode', 'pincode'] as const;

/** Creates or edits an address, then returns to the address book or continues the checkout. */
@Component({
  selector: 'app-new-address',
  imports: [
    FieldErrorComponent,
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
    SelectButtonComponent,
    TranslatePipe,
  ],
  templateUrl: './new-address.page.html',
  styleUrl: './new-address.page.css',
})
export default class NewAddressPage {
  private readonly flow = navigationState<'new-address'>() ?? { type: 'shipping' };
  protected readonly isEdit = !!this.flow.addressData;
  protected readonly saveLabel = saveLabel(this.flow);
  protected readonly hasDefaultSwitch = hasDefaultSwitch(this.flow);
  /** A copy, so that going back without saving leaves the list unchanged. */
  protected readonly address = signal<Draft>({ ...(this.flow.addressData ?? emptyDraft) });

  protected readonly hasStates = statesSignal();
  protected readonly needsPincode = needsPincodeSignal();
  /** Whether it is still unknown if a blank field is required. */
  protected readonly awaitsRules = computed(() => {
    const { state, pincode } = this.address();
    return (!state && this.hasStates() === undefined) || (!pincode && this.needsPincode() === undefined);
  });
  protected readonly error = signal<FieldError | undefined>(undefined);
  protected readonly isSaving = signal(false);

  protected readonly connections = inject(ShopConnections);
  private readonly bus = activePageBus('new-address-page');
  private readonly config = inject(ConfigService);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly users = inject(UserService);

  ionViewWillEnter(): void {
    void this.connections.load();
    this.isSaving.set(false);
    // After a reload, the user's record may arrive later than the page.
    this.bus.on('auth:roleOnAuthState', () => this.prefillPhoneNo());
    this.prefillPhoneNo();
  }

  private prefillPhoneNo(): void {
    if (!this.isEdit && !this.address().phoneNo) this.change({ phoneNo: this.users.getPhoneNo() });
  }

  /** Clears the coordinates with the place, which they belonged to. */
  protected change(fields: Partial<Draft>): void {
    const isMoved = placeFields.some(name => name in fields && fields[name] !== this.address()[name]);
    this.address.update(address => ({ ...address, ...fields, ...(isMoved && { lat: null, lng: null }) }));
    this.error.update(error => (error && error.field in fields ? undefined : error));
  }

  /** Only for a warning: the shop may still deliver there. */
  protected isPincodeValid(): boolean {
    return !isPincodeTooShort(this.address().pincode, this.config.environment.currencyCode);
  }

  protected async showMapModal(): Promise<void> {
    const address: string | undefined = await this.modalPages.open('map');
    if (address) this.change({ address });
  }

  protected async openStateModal(): Promise<void> {
    const chosen: StateCode | undefined = await this.modalPages.open('states-modal');
    if (chosen) this.change({ state: chosen.state, stateCode: chosen.code });
  }

  protected async save(): Promise<void> {
    const missing = findMissingField(this.address(), {
      hasStates: !!this.hasStates(),
      needsPincode: !!this.needsPincode(),
    });
    if (missing)
      return this.error.set({
        field: missing.field,
        message: this.labels.get(`NEW_ADDRESS.${missing.label}`),
      });
    if (this.isSaving()) return; // double tap
    this.isSaving.set(true);
    await this.dialogs.presentLoading();

    const { addressData, type } = this.flow;
    const address = { ...this.address(), createdAt: new Date() };
    const { succeeded, error } = addressData
      ? await this.bus.request('user:editSavedAddress', { ...address, id: addressData.id }, type)
      : await this.bus.request('user:saveNewAddress', address, type);
    if (succeeded)
      return this.finish(addressData ? 'address_edited_successfully' : 'address_saved_successfully');
    this.isSaving.set(false);
    await this.dialogs.presentFailure(error);
  }

  private async finish(message: SavedMessage): Promise<void> {
    await this.dialogs.dismissLoading();
    const next = nextScreen(this.flow);
    // Replaces this page in the history: going back to the form could save the address twice.
    if (next) return void (await this.navigation.navigateForward(next, { replaceUrl: true }));
    void this.dialogs.presentToast(this.labels.labels.NEW_ADDRESS[message]);
    await this.navigation.navigateRoot('user-addresses');
  }
}
