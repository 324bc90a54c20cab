import { Component, inject } from '@angular/core';
import { IonBadge, IonButton, IonIcon, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { CartService } from '#app/services/cart/cart.service';
import { SharedProducts } from '#app/services/shared/shared-products';

/** Header button that opens the cart, with the number of cart items as a badge. */
@Component({
  selector: 'app-cart-button',
  imports: [IonBadge, IonButton, IonIcon, TranslatePipe],
  template: `
    @if (products.showsPrices()) {
      @let lines = cart.products().length;
      <ion-button fill="clear" color="dark" (click)="goToCart()">
        <ion-icon slot="icon-only" name="cart-outline" aria-hidden="true" />
        <!-- Not an aria-label, which Ionic reads only once: the number changes. -->
        <span class="name">{{ 'SIDEMENU.my_cart' | translate }}</span>
        @if (lines) {
          <ion-badge>{{ lines }}</ion-badge>
        }
      </ion-button>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    /* Only for screen readers. */
    .name {
      position: absolute;
      inline-size: 1px;
      block-size: 1px;
      overflow: hidden;
      clip-path: inset(50%);
      white-space: nowrap;
    }
  `,
})
export class CartButtonComponent {
  protected readonly cart = inject(CartService);
  protected readonly products = inject(SharedProducts);
  private readonly navigation = inject(NavController);
  private readonly signInGate = inject(SignInGate);

  protected async goToCart(): Promise<void> {
    if (await this.signInGate.checkCartAvailability()) await this.navigation.navigateForward('user-cart');
  }
}
