import { Component, computed, inject, input } from '@angular/core';
import { withUserPrices } from '#domain/pricing/display-prices';
import { orderablePacks } from '#domain/product/listing';
import type { ProductListItem } from '#domain/product/product-list-item';
import { isEntrySoldOut, maxPurchasable } from '#domain/product/stock';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { PriceListRowComponent } from '#app/components/catalog/price-list-row/price-list-row.component';
import { ProductActions } from '#app/components/catalog/product-card/product-actions';
import { QuantityStepperComponent } from '#app/components/ui/quantity-stepper/quantity-stepper.component';
import { IonButton, IonContent, IonFooter, IonToolbar, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { CartService } from '#app/services/cart/cart.service';
import { PriceDisplay } from '#app/services/shared/price-display';
import { SharedProducts } from '#app/services/shared/shared-products';

/** Modal that lists a product's packs or variants. Each is added to the cart as a separate line. */
@Component({
  selector: 'app-pricelist-modal',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonToolbar,
    ModalHeaderComponent,
    PriceListRowComponent,
    QuantityStepperComponent,
    TranslatePipe,
  ],
  templateUrl: './pricelist-modal.page.html',
  styleUrl: './pricelist-modal.page.css',
})
export default class PricelistModalPage {
  readonly product = input.required<ProductListItem>();

  protected readonly actions = inject(ProductActions);
  protected readonly products = inject(SharedProducts);
  protected readonly cart = inject(CartService);
  private readonly close = modalCloser();
  private readonly display = inject(PriceDisplay);
  private readonly navigation = inject(NavController);
  private readonly signInGate = inject(SignInGate);

  protected readonly data = computed(
    () => withUserPrices(this.product().data, this.products.pricingContext()).product,
  );
  protected readonly isSoldInSlabs = computed(() => this.display.isPriceSlabsAvailable(this.data()));
  protected readonly rows = computed(() => {
    const data = this.data();
    const lines = this.cart.products()?.filter(({ productId }) => productId === this.product().id);
    return orderablePacks(data).map(entry => ({
      entry,
      line: lines?.find(({ pack }) => pack?.weight === entry.weight),
      maxQuantity: maxPurchasable(data, entry.totalQuantity),
      isSoldOut: isEntrySoldOut(data, entry),
    }));
  });

  protected async viewProduct(): Promise<void> {
    await this.close();
    this.actions.openProduct(this.product());
  }

  protected async bookAppointment(variant: string): Promise<void> {
    if (await this.actions.bookAppointment(this.product(), variant)) await this.close();
  }

  protected async goToCart(): Promise<void> {
    if (!(await this.signInGate.checkCartAvailability(this.data()))) return;
    await this.close();
    await this.navigation.navigateForward('user-cart');
  }
}
