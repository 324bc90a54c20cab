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
      @let lines = cart.products()?.length;
      <ion-button fill="clear" color="dark" (click)="goToCart()">
        <ion-icon slot="icon-only" name="cart-outline" aria-hidden="true" />
        <span class="unseen">{{ 'SIDEMENU.my_cart' | translate }}</span>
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
