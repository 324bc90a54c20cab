import { Component, computed, inject } from '@angular/core';
import { createCartItem } from '#domain/cart/create-cart-item';
import { isOrderable } from '#domain/product/listing';
import { ProductActions } from '#app/components/catalog/product-card/product-actions';
import { IonButton, IonFooter, IonToolbar, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { CheckoutLauncher } from '#app/services/cart/checkout-launcher';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { flattenListItem, SharedProducts } from '#app/services/shared/shared-products';
import { ShopStatus } from '#app/services/shared/shop-status';
import { ProductDetailsState } from './product-details.state.ts';

/** Footer of the product page: add to cart and buy now, book, or notify when back in stock. */
@Component({
  selector: 'app-purchase-footer',
  imports: [IonButton, IonFooter, IonToolbar, TranslatePipe],
  template: `
    @if (state.offer(); as offer) {
      <ion-footer>
        <ion-toolbar>
          <div>
            @switch (offer) {
              @case ('book') {
                <ion-button
                  size="large"
                  (click)="actions.bookAppointment(state.item()!, state.pack()?.weight)"
                >
                  {{ 'PRODUCT_DETAILS.book_now' | translate }}
                </ion-button>
              }
              @case ('notify') {
                <ion-button size="large" (click)="actions.notifyMe(state.item()!)">
                  {{ 'SHARED.notify_me' | translate }}
                </ion-button>
              }
              @default {
                <ion-button size="large" color="soft" [disabled]="!canBuy()" (click)="addToCart()">
                  <span class="sentence-case">{{ 'PRODUCT_DETAILS.add_to_cart' | translate }}</span>
                </ion-button>
                <ion-button size="large" [disabled]="!canBuy()" (click)="buyNowOrder()">
                  <span class="sentence-case">{{ 'PRODUCT_DETAILS.buy_now' | translate }}</span>
                </ion-button>
              }
            }
          </div>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  styles: `
    /* The page lays out ion-footer as a direct child, so the host must not generate a box. */
    :host {
      display: contents;
    }
    div {
      display: flex;
      gap: 10px;
      max-inline-size: 33rem;
      margin-inline-start: auto;
    }
    ion-button {
      flex: 1;
      margin: 0;
    }
  `,
})
export class PurchaseFooterComponent {
  protected readonly actions = inject(ProductActions);
  private readonly dialogs = inject(Dialogs);
  protected readonly state = inject(ProductDetailsState);
  private readonly checkout = inject(CheckoutLauncher);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly products = inject(SharedProducts);
  private readonly shopStatus = inject(ShopStatus);

  protected readonly canBuy = computed(() => {
    const { data, pack, quantity, isChanging, isPackSoldOut } = this.state;
    const choice = { entry: pack(), quantity: quantity() };
    return isOrderable(data(), choice) && !isPackSoldOut() && !isChanging();
  });

  protected async addToCart(): Promise<void> {
    const { item_added_to_cart, continue_alert_btn, go_to_cart_alert_btn } =
      this.labels.labels.PRODUCT_DETAILS;
    if (!(await this.actions.add(this.state.item()!, this.state.pack(), this.state.quantity()))) return;
    const { role } = await this.dialogs.presentDialog({
      tone: 'success',
      message: item_added_to_cart,
      buttons: [
        { text: continue_alert_btn, role: 'continue' },
        { text: go_to_cart_alert_btn, role: 'cart' },
      ],
    });
    if (role === 'cart') await this.navigation.navigateForward('user-cart');
    if (role === 'continue' && !(await this.navigation.pop())) await this.navigation.navigateRoot('tabs');
  }

  protected async buyNowOrder(): Promise<void> {
    if (!(await this.actions.canBuy())) return;
    if (!(await this.shopStatus.checkIsOpen())) return;
    const item = flattenListItem(this.state.item()!);
    const quantity = this.state.quantity();
    if (item.minQty && quantity < item.minQty) {
      const text = this.labels.get('PRODUCT_DETAILS.min_qty_required', { qty: item.minQty });
      return this.dialogs.presentAlert(text);
    }
    const line = createCartItem(item, { quantity, entry: this.state.pack() }, this.products.pricingContext());
    await this.checkout.buyNow(line);
  }
}
