import { Component, computed, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';
import { screenBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar, NavController } from '#app/platform/ionic';
import { IonCard, IonRadio, IonRadioGroup } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { LocalStore } from '#app/platform/storage/local-store';
import { CheckoutChoices } from '#app/services/order/checkout-choices';
import { checkoutRoute, type AddressFlow } from '../new-address/address-flow.ts';

/** Selects the shipping or billing address of an order without changing the user's saved default address. */
@Component({
  selector: 'app-select-address',
  imports: [
    EmptyStateComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonRadio,
    IonRadioGroup,
    IonToolbar,
    PageHeaderComponent,
    TranslatePipe,
    LoadingStateComponent,
  ],
  templateUrl: './select-address.page.html',
  styleUrl: './select-address.page.css',
})
export default class SelectAddressPage {
  protected readonly addresses = signal<WithId<Address>[] | undefined>(undefined);
  /** The picked address, or the newest one. */
  protected readonly selected = computed(
    () => this.addresses()?.find(({ id }) => id === this.picked()) ?? this.addresses()?.[0],
  );
  protected readonly picked = signal('');
  protected readonly isBilling: boolean;

  private readonly bus = screenBus('select-address-page');
  private readonly choices = inject(CheckoutChoices);
  private readonly navigation = inject(NavController);
  private readonly store = inject(LocalStore);
  private readonly openedWith: AddressFlow;

  constructor() {
    const {
      type = 'shipping',
      routeFromSubSummary,
      routeFromQuotation,
    } = navigationState<'select-address'>() ?? {};
    this.openedWith = { type, routeFromSubSummary, routeFromQuotation };
    this.isBilling = type === 'billing';
    this.bus.on('user:publishAllSavedAddresses', addresses => this.addresses.set(addresses));
    this.getAddresses();
  }

  protected getAddresses(): void {
    this.bus.publish('user:getAllSavedAddresses');
  }

  protected addAddress(): void {
    this.openEditor({ addressLength: this.addresses()?.length });
  }

  protected editAddress(addressData: WithId<Address>): void {
    this.openEditor({ addressData, addressLength: this.addresses()?.length });
  }

  protected async onClickDeliverHere(): Promise<void> {
    const address = this.selected();
    if (!address) return;
    if (this.isBilling) await this.store.set('userBillingAddress', address);
    else this.choices.update({ address });
    await this.navigation.navigateBack(checkoutRoute(this.openedWith));
  }

  private openEditor(address: AddressFlow): void {
    const state = { ...this.openedWith, ...address, routeFromSelectAddress: true };
    void this.navigation.navigateForward('new-address', { state });
  }
}
