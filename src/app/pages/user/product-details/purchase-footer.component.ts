import { Component, computed, inject } from '@angular/core';
import { IonButton, IonFooter, IonToolbar, NavController } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { createCartItem } from '#domain/cart/create-cart-item';
import { ProductActions } from '#app/components/catalog/product-card/product-actions';
import { LabelService } from '#app/platform/labels/label.service';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { Screens } from '#app/platform/navigation/screens';
import { LocalStore } from '#app/platform/storage/local-store';
import { flat, SharedProducts } from '#app/services/shared/shared-products';
import { SharedService } from '#app/services/shared/shared.service';
import { bookingOf } from './booking.ts';
import { ProductDetailsState } from './product-details.state.ts';

/** The ways to get what the page shows. */
@Component({
  selector: 'app-purchase-footer',
  imports: [IonButton, IonFooter, IonToolbar, TranslatePipe],
  template: `
    @if (way(); as way) {
      <ion-footer>
        <ion-toolbar>
          <div>
            @switch (way) {
              @case ('book') {
                <ion-button size="large" (click)="bookAppointment()">
                  {{ 'PRODUCT_DETAILS.book_now' | translate }}
                </ion-button>
              }
              @case ('notify') {
                <ion-button size="large" (click)="actions.notifyMe(shown.item()!)">
                  {{ 'SHARED.notify_me' | translate }}
                </ion-button>
              }
              @default {
                <ion-button
                  size="large"
                  color="soft"
                  [disabled]="shown.isPackSoldOut()"
                  (click)="addToCart()"
                >
                  <span class="sentence">{{ 'PRODUCT_DETAILS.add_to_cart' | translate }}</span>
                </ion-button>
                <ion-button size="large" [disabled]="shown.isPackSoldOut()" (click)="buyNowOrder()">
                  <span class="sentence">{{ 'PRODUCT_DETAILS.buy_now' | translate }}</span>
                </ion-button>
              }
            }
          </div>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  styles: `
    /* The page lays out its footer itself; a box around it would stand between. */
    :host {
      display: contents;
    }
    div {
      display: flex;
      gap: 10px;
    }
    ion-button {
      flex: 1;
      margin: 0;
    }
  `,
})
export class PurchaseFooterComponent {
  protected readonly actions = inject(ProductActions);
  protected readonly shown = inject(ProductDetailsState);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly products = inject(SharedProducts);
  private readonly screens = inject(Screens);
  private readonly shared = inject(SharedService);
  private readonly store = inject(LocalStore);

  protected readonly way = computed(() => {
    const product = this.shown.data();
    if (!product) return undefined;
    if (product.productType === 'appointment')
      return this.screens.has('appointment-schedules') ? 'book' : undefined;
    if (!this.products.showsPrices() || product.inactiveByVendor) return undefined;
    return this.shown.isSoldOut() ? 'notify' : 'buy';
  });

  protected async addToCart(): Promise<void> {
    const { item_added_to_cart, continue_alert_btn, go_to_cart_alert_btn } =
      this.labels.labels.PRODUCT_DETAILS;
    if (!(await this.actions.add(this.shown.item()!, this.shown.pack(), this.shown.quantity()))) return;
    const { role } = await this.shared.presentDialog({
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
    if (!(await this.shared.checkCartAvailability())) return;
    const { shopInactive, inactiveMsg = '' } = (await this.store.get('storeInfo')) ?? {};
    if (shopInactive) return this.shared.presentAlert(inactiveMsg);
    const item = flat(this.shown.item()!);
    const quantity = this.shown.quantity();
    if (item.minQty && quantity < item.minQty) {
      const { min_qty_required } = this.labels.labels.PRODUCT_DETAILS;
      return this.shared.presentAlert(`${min_qty_required} ${item.minQty}.`);
    }
    const line = createCartItem(item, { quantity, entry: this.shown.pack() }, this.products.buyer());
    await this.store.set('productsInCart', [{ ...line, id: line.productId }]);
    await this.store.set('buyNowOrder', true);
    if (await this.store.get('userDefaultAddress')) await this.navigation.navigateForward('order-summary');
    else await this.navigation.navigateForward('new-address', { state: { routeFromCheckoutPage: true } });
  }

  protected async bookAppointment(): Promise<void> {
    if (!(await this.shared.checkLoginStatus(this.labels.labels.SHARED.must_be_user_msg))) return;
    const { productId, data, price, pack } = this.shown;
    await this.modalPages.ask('appointment-schedules', {
      componentProps: bookingOf(productId(), data()!, price().now, pack()),
    });
  }
}
