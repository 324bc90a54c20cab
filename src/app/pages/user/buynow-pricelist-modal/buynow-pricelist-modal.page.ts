import { Component, computed, inject, input, signal } from '@angular/core';
import { createCartItem } from '#domain/cart/create-cart-item';
import { withUserPrices } from '#domain/pricing/display-prices';
import { orderablePacks } from '#domain/product/listing';
import type { PriceListEntry, Product } from '#domain/product/product';
import { isEntrySoldOut, maxPurchasable } from '#domain/product/stock';
import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';
import { PriceListRowComponent } from '#app/components/catalog/price-list-row/price-list-row.component';
import { ProductActions } from '#app/components/catalog/product-card/product-actions';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { QuantityStepperComponent } from '#app/components/ui/quantity-stepper/quantity-stepper.component';
import { IonButton, IonContent } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { CheckoutLauncher } from '#app/services/cart/checkout-launcher';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { PriceDisplay } from '#app/services/shared/price-display';
import { SharedProducts } from '#app/services/shared/shared-products';
import { ShopStatus } from '#app/services/shared/shop-status';

/** Modal in which the user picks one of a product's packs, to buy it at once or to subscribe to it. */
@Component({
  selector: 'app-buynow-pricelist-modal',
  imports: [
    IonButton,
    IonContent,
    ModalHeaderComponent,
    PriceListRowComponent,
    QuantityStepperComponent,
    TranslatePipe,
  ],
  templateUrl: './buynow-pricelist-modal.page.html',
  styleUrl: '../pricelist-modal/pricelist-modal.page.css',
})
export default class BuynowPricelistModalPage {
  /** The product or one of its options. */
  readonly product = input.required<{ id: string; data: Product; parentProductId?: string }>();
  readonly forSubscribe = input(false);
  readonly subSettings = input<SubscriptionSettings>();

  protected readonly actions = inject(ProductActions);
  protected readonly products = inject(SharedProducts);
  private readonly checkout = inject(CheckoutLauncher);
  private readonly close = modalCloser();
  private readonly dialogs = inject(Dialogs);
  private readonly display = inject(PriceDisplay);
  private readonly labels = inject(LabelService);
  private readonly modals = inject(ModalPages);
  private readonly shopStatus = inject(ShopStatus);

  protected readonly data = computed(
    () => withUserPrices(this.product().data, this.products.pricingContext()).product,
  );
  protected readonly isSoldInSlabs = computed(() => this.display.isPriceSlabsAvailable(this.data()));
  protected readonly rows = computed(() =>
    orderablePacks(this.data()).map(entry => ({
      entry,
      quantity: this.quantities()[entry.weight] ?? 1,
      maxQuantity: maxPurchasable(this.data(), entry.totalQuantity),
      isSoldOut: isEntrySoldOut(this.data(), entry),
    })),
  );
  private readonly quantities = signal<Partial<Record<string, number>>>({});

  protected setQuantity({ weight }: PriceListEntry, quantity: number): void {
    this.quantities.update(quantities => ({ ...quantities, [weight]: quantity }));
  }

  protected async viewProduct(): Promise<void> {
    await this.close();
    this.actions.openProduct(this.product());
  }

  protected async buyNowOrder(entry: PriceListEntry, quantity: number): Promise<void> {
    const { id, data } = this.product();
    if (!(await this.actions.canBuy(data))) return;
    if (!(await this.shopStatus.checkIsOpen())) return;
    if (data.minQty && quantity < data.minQty)
      return this.dialogs.presentToast(
        this.labels.get('BUYNOW_PRICELIST_MODAL.min_qty_required', { qty: data.minQty }),
      );
    await this.close();
    await this.checkout.buyNow(
      createCartItem({ ...data, id }, { quantity, entry }, this.products.pricingContext()),
    );
  }

  protected async subscribe(entry: PriceListEntry): Promise<void> {
    const { data: product } = this.product();
    if (!(await this.actions.canBuy(product))) return;
    const data = {
      // The packs keep their stored prices: a deal, which lowers those shown here, does not apply to a subscription.
      ...product,
      prodPrice: entry.price,
      discountedPrice: entry.discountedPrice,
      variantValue: entry.weight,
      productCode: entry.sku ?? product.productCode ?? '',
      barcodeNo: entry.barcodeNo ?? '',
    };
    await this.close();
    await this.modals.open('create-subscription', {
      componentProps: { product: { ...this.product(), data }, subSettings: this.subSettings() },
    });
  }
}
