import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { CartItem } from '#domain/cart/cart-item';
import { isOnSale } from '#domain/cart/cart-price';
import { hasTooFew, hasTooMany } from '#domain/cart/checkout-issue';
import type { Listed } from '#domain/cloud/values';
import { addressOf } from '#domain/product/picture';
import { mostToBuy } from '#domain/product/stock';
import { LineTextComponent } from '../../../components/line-text/line-text.component.ts';
import { ImagePreloaderDirective } from '../../../components/pictures/image-preloader.directive.ts';
import { screenWidth } from '../../../components/pictures/screen-width.ts';
import { PriceComponent } from '../../../components/price/price.component.ts';
import { QuantityQuestion } from '../../../components/quantity-stepper/quantity-question.ts';
import { QuantityStepperComponent } from '../../../components/quantity-stepper/quantity-stepper.component.ts';
import { LabelService } from '../../../platform/labels/label.service.ts';
import { CartService } from '../../../services/cart/cart.service.ts';
import { SharedService } from '../../../services/shared/shared.service.ts';

/** One thing in the cart, and how many of it. */
@Component({
  selector: 'app-cart-line',
  imports: [
    ImagePreloaderDirective,
    IonIcon,
    LineTextComponent,
    PriceComponent,
    QuantityStepperComponent,
    TranslatePipe,
  ],
  templateUrl: './cart-line.component.html',
  styleUrl: './cart-line.component.css',
})
export class CartLineComponent {
  readonly line = input.required<Listed<CartItem>>();
  readonly opened = output();

  protected readonly picture = computed(() => addressOf(this.line().img, screenWidth));
  protected readonly isAvailable = computed(() => isOnSale(this.line()));
  protected readonly hasTooFew = computed(() => hasTooFew(this.line()));
  protected readonly hasTooMany = computed(() => this.isAvailable() && hasTooMany(this.line()));
  protected readonly largest = computed(() => mostToBuy(this.line(), this.line().totalQty));
  /** A price for many hangs on the number, which is chosen on the product's page. */
  protected readonly isCounted = computed(() => {
    const { orderType, priceSlabs } = this.line();
    return orderType !== 'subscription' && orderType !== 'membership' && !priceSlabs?.active;
  });

  private readonly cart = inject(CartService);
  private readonly labels = inject(LabelService);
  private readonly question = inject(QuantityQuestion);
  private readonly shared = inject(SharedService);

  protected changeQuantity(quantity: number): void {
    if (quantity < 1) void this.removeAlertConfirm();
    else this.cart.changeQuantity(this.line().id, quantity);
  }

  protected maxQtyReached(): void {
    void this.shared.presentToast(this.labels.labels.SHARED.max_quantity_reach_msg, 2000, 'above-footer');
  }

  protected async onClickQty(): Promise<void> {
    const quantity = await this.question.ask();
    if (quantity) this.cart.changeQuantity(this.line().id, quantity);
  }

  protected async removeAlertConfirm(): Promise<void> {
    const { SHARED, USER_CART } = this.labels.labels;
    const { role } = await this.shared.ask({
      message: USER_CART.delete_product_sure_alert_msg,
      buttons: [
        { text: SHARED.cancel, role: 'cancel' },
        { text: SHARED.delete, role: 'destructive' },
      ],
    });
    if (role !== 'destructive') return;
    await this.cart.deleteCartProduct(this.line().id).catch(() => this.shared.tellFailure());
  }
}
