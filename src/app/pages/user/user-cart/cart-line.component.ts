import { Component, computed, inject, input, output } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { isOrderable } from '#domain/cart/cart-price';
import { isBelowMinQuantity, isAboveMaxQuantity } from '#domain/cart/checkout-issue';
import type { WithId } from '#domain/cloud/values';
import { imageUrl } from '#domain/product/image';
import { maxPurchasable } from '#domain/product/stock';
import { ItemDescriptionComponent } from '#app/components/cart/item-description/item-description.component';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { screenWidth } from '#app/components/ui/images/screen-width';
import { PriceComponent } from '#app/components/ui/price/price.component';
import { QuantityPrompt } from '#app/components/ui/quantity-stepper/quantity-prompt';
import { QuantityStepperComponent } from '#app/components/ui/quantity-stepper/quantity-stepper.component';
import { IonIcon } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { CartService } from '#app/services/cart/cart.service';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** One cart line with its quantity stepper. */
@Component({
  selector: 'app-cart-line',
  imports: [
    ImagePreloaderDirective,
    IonIcon,
    ItemDescriptionComponent,
    PriceComponent,
    QuantityStepperComponent,
    TranslatePipe,
  ],
  templateUrl: './cart-line.component.html',
  styleUrl: './cart-line.component.css',
})
export class CartLineComponent {
  readonly line = input.required<WithId<CartItem>>();
  /** Whether the region of the customer's address has the product. */
  readonly isInRegion = input(true);
  readonly opened = output();

  protected readonly imageSrc = computed(() => imageUrl(this.line().img, screenWidth));
  protected readonly isAvailable = computed(() => isOrderable(this.line()));
  protected readonly hasTooFew = computed(() => isBelowMinQuantity(this.line()));
  protected readonly hasTooMany = computed(
    () => this.isAvailable() && isAboveMaxQuantity(this.line(), this.cart.products() ?? []),
  );
  protected readonly maxQuantity = computed(() => maxPurchasable(this.line(), this.line().totalQty));
  /** A slab price depends on the quantity, so that quantity can only be set on the product page. */
  protected readonly hasStepper = computed(() => {
    const { orderType, priceSlabs } = this.line();
    return orderType !== 'subscription' && orderType !== 'membership' && !priceSlabs?.active;
  });

  private readonly cart = inject(CartService);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly quantityPrompt = inject(QuantityPrompt);

  protected changeQuantity(quantity: number): void {
    if (quantity < 1) void this.removeAlertConfirm();
    else this.cart.changeQuantity(this.line().id, quantity);
  }

  protected maxQtyReached(): void {
    void this.dialogs.presentToast(this.labels.labels.SHARED.max_quantity_reach_msg, 2000, 'above-footer');
  }

  protected async onClickQty(): Promise<void> {
    const quantity = await this.quantityPrompt.ask();
    if (quantity) this.cart.changeQuantity(this.line().id, quantity);
  }

  protected async removeAlertConfirm(): Promise<void> {
    const { SHARED, USER_CART } = this.labels.labels;
    const options = { confirm: SHARED.delete, isDestructive: true };
    if (!(await this.dialogs.presentAlertConfirm(USER_CART.delete_product_sure_alert_msg, options))) return;
    await this.cart.deleteCartProduct(this.line().id).catch(() => this.dialogs.presentFailure());
  }
}
