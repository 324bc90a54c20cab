import { Component, computed, inject, input } from '@angular/core';
import { packName } from '#domain/pricing/pack';
import type { PriceListEntry, Product } from '#domain/product/product';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { PriceDisplay } from '#app/services/shared/price-display';
import { SharedProducts } from '#app/services/shared/shared-products';
import { PriceComponent } from '../../ui/price/price.component.ts';

/** One pack or variant of a product, with its price and a low-stock warning. Projected actions go at the end. */
@Component({
  selector: 'app-price-list-row',
  imports: [PriceComponent, TranslatePipe],
  template: `
    <div>
      <strong>
        <bdi>{{ name() }}</bdi>
      </strong>
      @if (products.showsPrices()) {
        @if (display.showPriceBasedOnType(product())) {
          <app-price
            showDiscount
            [price]="entry().discountedPrice ?? entry().price"
            [listPrice]="entry().price"
          >
            @if (product().variantType === 'pieces') {
              / {{ 'SHARED.pc' | translate }}
            }
          </app-price>
        }
        @if (products.showQtyLeftMsg(entry().totalQuantity); as qty) {
          <small>{{ 'PRODUCT_DETAILS.qty_left_msg' | translate: { qty } }}</small>
        }
      }
    </div>
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--space-m);
      min-block-size: 64px;
      padding: var(--space-s) var(--page-margin);
    }
    :host(:not(:first-of-type)) {
      border-block-start: 1px solid var(--color-divider);
    }
    div {
      display: grid;
      flex: 1;
      gap: 2px;
      min-inline-size: 0;
    }
    small {
      color: var(--bad);
      font-size: var(--text-s);
      font-weight: 600;
    }
  `,
})
export class PriceListRowComponent {
  /** With the prices that apply to the user. */
  readonly product = input.required<Product>();
  readonly entry = input.required<PriceListEntry>();

  protected readonly display = inject(PriceDisplay);
  protected readonly products = inject(SharedProducts);
  protected readonly name = computed(() => packName(this.product(), this.entry()));
}
