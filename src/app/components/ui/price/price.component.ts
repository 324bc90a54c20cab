import { Component, booleanAttribute, computed, input } from '@angular/core';
import { percentOff } from '#domain/pricing/display-prices';
import { roundMoney } from '#domain/pricing/round-money';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/**
 * A price, with the list price struck through if it is higher. Empty for a price that is not known. Inherits the font size.
 * Projected text names the unit.
 */
@Component({
  selector: 'app-price',
  imports: [CurrencyPipe, TranslatePipe],
  template: `
    @if (isKnown()) {
      <span class="price">
        &ngsp;
        <span class="amount">{{ price() | currency }}</span>
        &ngsp;
        <ng-content />
      </span>
    }
    @if (isReduced()) {
      <s class="amount">{{ listPrice() | currency }}</s>
    }
    @if (showDiscount() && discountPercent()) {
      <span class="discount">{{ 'SHOP_CATEGORIES.off' | translate: { percent: discountPercent() } }}</span>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: baseline;
      column-gap: 0.4em;
      font-weight: 700;
      line-height: 1.15;
    }
    .price {
      white-space: nowrap;
    }
    s {
      color: var(--color-text-muted);
      font-size: max(0.6em, var(--text-xs));
      font-weight: 500;
    }
    .discount {
      color: var(--good);
      font-size: max(0.6em, var(--text-xs));
    }
  `,
})
export class PriceComponent {
  readonly price = input.required<number | null | undefined>();
  readonly listPrice = input<number | null>();
  readonly showDiscount = input(false, { transform: booleanAttribute });

  protected readonly isKnown = computed(() => typeof this.price() === 'number');
  protected readonly isReduced = computed(
    () => this.isKnown() && roundMoney(this.price()!) < roundMoney(this.listPrice() ?? 0),
  );
  /** 0 for a reduction of less than half a percent. */
  protected readonly discountPercent = computed(() => percentOff(this.price(), this.listPrice()));
}
