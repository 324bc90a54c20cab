import { Component, inject, signal } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { unpricedQuotationFields } from '#domain/order/quotation';
import { ItemDescriptionComponent } from '#app/components/cart/item-description/item-description.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { NativeApp } from '#app/platform/device/native-app';
import { IonButton, IonContent, IonFooter, IonToolbar, NavController } from '#app/platform/ionic';
import { IonCard, IonCardContent } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { CheckoutChoices } from '#app/services/order/checkout-choices';
import { OrderService } from '#app/services/order/order.service';
import { UserAddresses, type CheckoutAddresses } from '#app/services/user/user-addresses';
import { AddressChoiceComponent } from '../../../order-summary/address-choice.component.ts';

const NO_TAX = { value: 0, total: 0, cgst: 0, sgst: 0, igst: 0 };

interface Quotation extends CheckoutAddresses {
  products: readonly CartItem[];
}

/** Submits a request for quotation. Nothing is priced or paid here. */
@Component({
  selector: 'app-quotation-checkout',
  imports: [
    AddressChoiceComponent,
    EmptyStateComponent,
    ImagePreloaderDirective,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonToolbar,
    ItemDescriptionComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './quotation-checkout.page.html',
  styleUrl: './quotation-checkout.page.css',
})
export default class QuotationCheckoutPage {
  /** Undefined while loading. Null if there is nothing to submit, e.g. on returning here afterwards. */
  protected readonly quotation = signal<Quotation | null | undefined>(undefined);
  protected readonly isPlacing = signal(false);

  private readonly addresses = inject(UserAddresses);
  private readonly choices = inject(CheckoutChoices);
  private readonly dialogs = inject(Dialogs);
  private readonly navigation = inject(NavController);
  private readonly app = inject(NativeApp);
  private readonly labels = inject(LabelService);
  private readonly orders = inject(OrderService);
  private readonly store = inject(LocalStore);

  async ionViewWillEnter(): Promise<void> {
    await this.choices.open((await this.store.get('productsInCart')) ?? []);
    await this.restore();
    if (await this.addresses.refreshCheckout()) await this.restore();
  }

  protected onClickChangeOrAddAddress(type: 'shipping' | 'billing'): void {
    void this.navigation.navigateForward('select-address', { state: { type, routeFromQuotation: true } });
  }

  protected async onClickPlaceOrder({ products, ...addresses }: Quotation): Promise<void> {
    if (this.isPlacing()) return;
    this.isPlacing.set(true);
    await this.dialogs.presentLoading();
    const isPlaced = await this.orders.normalPlaceOrder({
      ...unpricedQuotationFields,
      ...addresses,
      products: products.map(line => ({ ...line, gstObj: NO_TAX })),
      autoConfirmOrder: false,
      customerGstNo: '',
      metaData: { source: this.app.isAndroid ? 'android' : 'ios', inventoryManaged: true },
    });
    if (isPlaced) {
      await this.dialogs.presentResult(
        this.labels.labels.QUOTATION_CHECKOUT.place_order_alert_msg,
        'success',
      );
      await this.navigation.navigateRoot('tabs/tabs/user-order-history');
    } else {
      await this.dialogs.presentFailure();
    }
    this.isPlacing.set(false);
  }

  private async restore(): Promise<void> {
    const lines = (await this.store.get('productsInCart')) ?? [];
    const products = lines.filter(({ orderType }) => orderType === 'quotation');
    const addresses = await this.addresses.getCheckoutAddresses();
    this.quotation.set(products.length && addresses ? { products, ...addresses } : null);
  }
}
