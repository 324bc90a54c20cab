import { Component, inject } from '@angular/core';
import { parseAmountSetting } from '#domain/pricing/delivery-charge';
import { roundMoney } from '#domain/pricing/round-money';
import { screenBus } from '#app/bus/screen-bus';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonBadge, IonButton, IonFooter, IonIcon, IonToolbar, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { serverValue, whenKnown } from '#app/platform/signals/server-value';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { CartPricing } from '#app/services/cart/cart-pricing';
import { CartService } from '#app/services/cart/cart.service';
import { SharedProducts } from '#app/services/shared/shared-products';

/** Footer of product lists with the cart total and a link to the cart. Hidden while the cart is empty. */
@Component({
  selector: 'app-cart-footer',
  imports: [CurrencyPipe, IonBadge, IonButton, IonFooter, IonIcon, IonToolbar, TranslatePipe],
  template: `
    @if (cart.products()?.length && pricing.price() !== undefined && products.showsPrices()) {
      <ion-footer>
        <ion-toolbar>
          <div>
            <p>
              @if ((amountBelowMinimum() ?? 0) > 0) {
                <span>
                  {{
                    'SHOP.add_more_to_place_order' | translate: { amount: (amountBelowMinimum() | currency) }
                  }}
                </span>
                <small>
                  {{ 'SHOP.cart_amount' | translate }}:
                  <span class="amount">{{ pricing.price() | currency }}</span>
                </small>
              } @else {
                <small>{{ 'SHOP.cart_amount' | translate }}</small>
                <strong class="amount">{{ pricing.price() | currency }}</strong>
              }
            </p>
            <ion-button size="large" (click)="goToCart()">
              <ion-icon slot="start" name="cart-outline" aria-hidden="true" />
              <span class="sentence-case">{{ 'SHOP.go_to_cart' | translate }}</span>
              <ion-badge slot="end">{{ cart.products()!.length }}</ion-badge>
            </ion-button>
          </div>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  styles: `
    /* Ionic's page layout needs ion-footer as a direct flex child, so the host must not create a box. */
    :host {
      display: contents;
    }
    div {
      display: flex;
      align-items: center;
      gap: var(--space-m);
    }
    p {
      display: grid;
      flex: 1;
      margin: 0;
      font-size: var(--text-s);
      font-weight: 600;
    }
    strong {
      justify-self: start;
      font-size: var(--text-l);
    }
    small {
      color: var(--color-text-secondary);
      font-size: var(--text-s);
      font-weight: 400;
    }
    ion-button {
      flex-shrink: 0;
      margin: 0;
    }
    ion-badge {
      --background: var(--on-brand);
      --color: var(--brand-strong);
      margin-inline-start: var(--space-s);
    }
  `,
})
export class CartFooterComponent {
  protected readonly cart = inject(CartService);
  protected readonly products = inject(SharedProducts);
  protected readonly pricing = inject(CartPricing);
  private readonly minOrderAmount = serverValue<number>();
  protected readonly amountBelowMinimum = whenKnown(this.minOrderAmount, minimum =>
    roundMoney(minimum - (this.pricing.price() ?? minimum)),
  );

  private readonly bus = screenBus('cart-footer');
  private readonly navigation = inject(NavController);
  private readonly signInGate = inject(SignInGate);

  constructor() {
    this.bus.on('admin-settings:publishPaymentInfoData', info =>
      this.minOrderAmount.set(parseAmountSetting(info.minOrderAmount) ?? 0),
    );
    this.bus.on('auth:roleOnAuthState', () => this.bus.publish('admin-settings:getPaymentInfoData'));
    this.bus.publish('admin-settings:getPaymentInfoData'); // no response for guests
  }

  protected async goToCart(): Promise<void> {
    if (await this.signInGate.checkCartAvailability()) await this.navigation.navigateForward('user-cart');
  }
}
