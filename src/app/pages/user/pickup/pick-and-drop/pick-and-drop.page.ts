import { formatDate } from '@angular/common';
import { Component, computed, inject, resource, signal } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import {
  MAX_PACKAGE_DETAILS_CHARACTERS,
  MAX_PACKAGE_WEIGHT_KG,
  type PickDropOrder,
  type PickDropRequest,
  type PickDropResult,
  type WeightType,
} from '#domain/pick-drop/pick-drop-order';
import { pickDropPrice } from '#domain/pick-drop/pick-drop-price';
import { RequestFailure } from '#app/bus/bus';
import { PickupTimePipe } from '#app/components/pick-drop/pickup-time.pipe';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { findExcessLength } from '#app/components/ui/field-error/excess-length';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { OfflineNoteComponent } from '#app/components/ui/offline-note/offline-note.component';
import { LocalNumberPipe } from '#app/components/ui/pipes/local-number.pipe';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { newId } from '#app/platform/cloud/new-id';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonIcon,
  IonItem,
  IonLabel,
  IonSpinner,
  IonToolbar,
} from '#app/platform/ionic';
import { IonCard, IonInput, IonRadio, IonRadioGroup, IonTextarea } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { PickDropService } from '#app/services/pick-drop/pick-drop.service';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { ShopStatus } from '#app/services/shared/shop-status';
import { WalletService } from '#app/services/wallet/wallet.service';
import type { PickDropLocation } from '../pick-drop-map/pick-drop-map.page.ts';
import { PickDropHistoryComponent } from './pick-drop-history.component.ts';

/** Books a parcel job and pays it from the wallet, or shows the customer's earlier jobs. */
@Component({
  selector: 'app-pick-and-drop',
  imports: [
    CurrencyPipe,
    EmptyStateComponent,
    FieldErrorComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonLabel,
    IonRadio,
    IonRadioGroup,
    IonSpinner,
    IonTextarea,
    IonToolbar,
    LoadingStateComponent,
    LocalNumberPipe,
    OfflineNoteComponent,
    PageHeaderComponent,
    PickDropHistoryComponent,
    PickupTimePipe,
    RichLabelComponent,
    TranslatePipe,
  ],
  templateUrl: './pick-and-drop.page.html',
  styleUrl: './pick-and-drop.page.css',
})
export default class PickAndDropPage {
  private readonly connections = inject(ShopConnections);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly pickDrop = inject(PickDropService);
  private readonly shopStatus = inject(ShopStatus);
  private readonly signInGate = inject(SignInGate);
  private readonly wallet = inject(WalletService);

  protected readonly legs = ['pickup', 'drop'] as const;
  protected readonly orderHistory = signal(false);
  protected readonly pickup = signal<PickDropOrder['pickup'] | undefined>(undefined);
  protected readonly drop = signal<PickDropOrder['drop'] | undefined>(undefined);
  protected readonly weightType = signal<WeightType>('less_than');
  /** As typed. */
  protected readonly weightText = signal('');
  protected readonly packageDetails = signal('');
  protected readonly error = signal<FieldError<'weight' | 'details'> | undefined>(undefined);
  protected readonly walletBalance = signal<number | undefined>(undefined);
  protected readonly isPaying = signal(false);
  /** A new pickup has cleared the drop. The pay button stays, without a price, and asks for the drop. */
  protected readonly isDropCleared = signal(false);
  private pickupState = '';
  /** A request without a response. It may have been booked and paid. */
  private unanswered: PickDropRequest | undefined;

  protected readonly settings = resource({ loader: () => this.pickDrop.getPickDropSettings() });
  protected readonly route = computed(() => {
    const [pickup, drop] = [this.pickup(), this.drop()];
    return pickup && drop && { pickup, drop };
  });
  /** Has no value until the current pair of addresses is priced, so a price never belongs to an earlier pair. */
  protected readonly deliveryCost = resource({
    params: this.route,
    loader: ({ params }) => this.pickDrop.getDeliveryCost(params),
  });
  private readonly pricingError = computed(() => {
    const error = this.deliveryCost.error();
    return error instanceof ApiError ? error.code : undefined;
  });
  protected readonly isUnreachable = computed(() => this.pricingError() === 'not-found');
  /** The shop may switch the feature off while the page is open, and then refuses to price a route. */
  protected readonly isSwitchedOff = computed(
    () =>
      (this.settings.hasValue() && !this.settings.value().active) ||
      this.pricingError() === 'conflict' ||
      this.connections.hasGeocoder() === false,
  );
  /** Stays the same until the form changes, so that a retry after a lost response does not pay twice. */
  protected readonly request = computed((): PickDropRequest | undefined => {
    const route = this.route();
    if (!route || !this.deliveryCost.hasValue() || !this.settings.hasValue()) return undefined;
    const weightType = this.weightType();
    const parcel = { weightType, weight: weightType === 'more_than' ? Number(this.weightText()) : 0 };
    const cost = pickDropPrice(parcel, this.deliveryCost.value(), this.settings.value());
    if (!cost) return undefined;
    return { ...route, ...parcel, cost, packageDetails: this.packageDetails(), requestId: newId() };
  });

  ionViewWillEnter(): void {
    void this.connections.load();
    this.settings.reload();
    if (this.pricingError()) this.deliveryCost.reload();
    void this.loadWalletBalance();
  }

  protected viewOrderHistory(): void {
    this.orderHistory.update(isShown => !isShown);
    // A cancellation may have been refunded meanwhile.
    if (!this.orderHistory()) void this.loadWalletBalance();
  }

  protected async openMap(choice: 'pickup' | 'drop'): Promise<void> {
    if (choice === 'drop' && !this.pickup()) return this.dialogs.presentToast(this.texts.pickup_location);
    const location: PickDropLocation | undefined = await this.modalPages.open('pick-drop-map', {
      cssClass: 'custom-modal big-modal',
      backdropDismiss: false,
      componentProps: { choice, pickupState: choice === 'drop' ? this.pickupState : '' },
    });
    if (!location) return;
    const { address, latLng, pickupDate, pickupTime = pickupDate } = location;
    const stop = { address: address.address, ...latLng };
    this.isDropCleared.update(wasCleared => choice === 'pickup' && (wasCleared || !!this.drop()));
    if (choice === 'drop') return this.drop.set(stop);
    const date = formatDate(pickupDate, 'EEE, MMM dd, yyyy', 'en');
    this.pickup.set({ ...stop, date, time: formatDate(pickupTime, 'hh:mm a', 'en') });
    this.pickupState = address.state;
    this.drop.set(undefined);
  }

  protected async createOrder(): Promise<void> {
    if (!this.route())
      return this.dialogs.presentToast(this.texts.provide_both_pickup_drop, 2000, 'above-footer');
    const request = this.request();
    if (!request || this.isPaying()) return;
    const message = this.validateWeight(request);
    if (message) return this.error.set({ field: 'weight', message });
    const excess = findExcessLength(this.labels, request.packageDetails, MAX_PACKAGE_DETAILS_CHARACTERS);
    if (excess) return this.error.set({ field: 'details', message: excess });

    this.isPaying.set(true);
    await this.dialogs.presentLoading();
    const result = await this.book(request);
    this.isPaying.set(false);
    if (!result || result instanceof RequestFailure) return this.dialogs.presentFailure(result?.error);
    void this.loadWalletBalance();
    switch (result) {
      case 'insufficient-balance':
        return this.dialogs.presentResult(this.texts.recharge_wallet, 'warning');
      case 'price-changed':
        this.settings.reload();
        this.deliveryCost.reload();
        return this.dialogs.presentResult(this.texts.price_changed, 'warning');
      case 'shop-closed':
        return this.shopStatus.showClosed();
      case 'pickup-time-passed':
        return this.dialogs.presentResult(this.texts.pickup_time_passed, 'warning');
      case 'booked-before': // without the changes, which the form keeps for another order
        this.orderHistory.set(true);
        return this.dialogs.presentResult(this.labels.labels.CO_WIDGET_FORM.already_submitted, 'warning');
      case 'created':
        this.resetForm();
        this.orderHistory.set(true);
        return this.dialogs.presentResult(this.texts.order_placed, 'success');
    }
  }

  /** The form may have changed after a lost response. If the earlier request was booked, nothing more is booked. */
  private async book(
    request: PickDropRequest,
  ): Promise<PickDropResult | 'booked-before' | RequestFailure | undefined> {
    if (this.unanswered && this.unanswered !== request) {
      const isBooked = await this.pickDrop.isBooked(this.unanswered);
      if (isBooked === undefined) return undefined;
      if (isBooked) {
        this.unanswered = undefined;
        return 'booked-before';
      }
    }
    this.unanswered = request;
    const result = await this.pickDrop.createOrder(request);
    if (!(result instanceof RequestFailure)) this.unanswered = undefined;
    return result;
  }

  private validateWeight({ weightType, weight }: PickDropRequest): string | undefined {
    if (weightType === 'less_than') return undefined;
    const [min, max] = [this.settings.value()?.deliveryByWeight?.baseWeight ?? 0, MAX_PACKAGE_WEIGHT_KG];
    if (weight >= min && weight <= max) return undefined;
    return this.labels.get(weight > max ? 'ADMIN_KIT.max' : 'ADMIN_KIT.min', { min, max });
  }

  private resetForm(): void {
    this.pickup.set(undefined);
    this.drop.set(undefined);
    this.weightType.set('less_than');
    this.weightText.set('');
    this.packageDetails.set('');
  }

  private async loadWalletBalance(): Promise<void> {
    const user = await this.wallet.getUserWalletDetails((await this.signInGate.getStorageUid()) ?? '');
    this.walletBalance.set(user && (user.wallet?.balance ?? 0));
  }

  private get texts() {
    return this.labels.labels.PICK_AND_DROP;
  }
}
