import { Component, computed, inject, input, signal } from '@angular/core';
import { isOrderable } from '#domain/product/listing';
import type { Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { withOrderType } from '#domain/settings/shop-offer';
import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';
import { screenBus } from '#app/bus/screen-bus';
import { ConfigService } from '#app/platform/config/config.service';
import { IonIcon, IonItem, IonLabel } from '#app/platform/ionic';
import { IonCard } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { SignInGate } from '#app/services/auth/sign-in-gate';

/** Offers a discounted subscription to the product. */
@Component({
  selector: 'app-subscription-offer',
  imports: [IonCard, IonIcon, IonItem, IonLabel, TranslatePipe],
  template: `
    @if (isOffered()) {
      <ion-card>
        <ion-item button detail (click)="subscribeProduct()">
          <ion-icon slot="start" name="repeat" aria-hidden="true" />
          <ion-label>
            <h3>
              @if (maxSubDiscounts(); as discount) {
                {{ 'PRODUCT_DETAILS.and_save_upto' | translate: { discount } }}
              } @else {
                {{ 'PRODUCT_DETAILS.subscribe' | translate }}
              }
            </h3>
          </ion-label>
        </ion-item>
      </ion-card>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    ion-card {
      margin: 0;
    }
  `,
})
export class SubscriptionOfferComponent {
  /** The base product. An option can be subscribed to if both allow it. */
  readonly product = input.required<Product>();
  /** The product or the option that is shown. */
  readonly item = input.required<ProductListItem>();

  private readonly config = inject(ConfigService);
  private readonly settings = signal<SubscriptionSettings | undefined>(undefined);
  protected readonly isOffered = computed(
    () =>
      this.config.environment.subscriptionFeature &&
      this.settings()?.isActive &&
      this.product().subscription?.isAllowed &&
      this.item().data.subscription?.isAllowed &&
      isOrderable(withOrderType(this.item().data, this.config.environment)),
  );
  protected readonly maxSubDiscounts = computed(() => {
    const { dailyDiscount, weeklyDiscount, monthlyDiscount } = this.product().subscription ?? {};
    return Math.max(dailyDiscount ?? 0, weeklyDiscount ?? 0, monthlyDiscount ?? 0);
  });

  private readonly bus = screenBus('subscription-offer');
  private readonly modalPages = inject(ModalPages);
  private readonly signInGate = inject(SignInGate);

  constructor() {
    this.bus.on('product-subscriptions:publishSettings', settings => this.settings.set(settings));
    this.bus.publish('product-subscriptions:getSettings');
  }

  protected async subscribeProduct(): Promise<void> {
    const { id, data } = this.item();
    const parentProductId = data.ptype === 'child' ? data.parentId : undefined;
    const componentProps = {
      product: { id, data: structuredClone(data), ...(parentProductId && { parentProductId }) },
      subSettings: this.settings(),
    };
    // For a product with packs, the user selects a pack before the subscription plan.
    if (data.isPriceList)
      await this.modalPages.open('buynow-pricelist-modal', {
        cssClass: 'auto-height',
        componentProps: { ...componentProps, forSubscribe: true },
      });
    else if (await this.signInGate.checkCartAvailability(data))
      await this.modalPages.open('create-subscription', { componentProps });
  }
}
