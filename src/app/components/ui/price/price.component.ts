import { CurrencyPipe } from '@angular/common';
import { Component, booleanAttribute, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { percentOff } from '#domain/pricing/display-prices';

/** What a thing costs, with the list price struck through when that is higher. The font size is inherited. */
@Component({
  selector: 'app-price',
  imports: [CurrencyPipe, TranslatePipe],
  template: `
    <span class="amount">
      {{ price() | currency }}
      <ng-content />
    </span>
    @if (off()) {
      <s class="amount">{{ listPrice() | currency }}</s>
      @if (showOff()) {
        <span class="off">{{ off() }}% {{ 'SHOP_CATEGORIES.off' | translate }}</span>
      }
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
    s {
      color: var(--ink-faint);
      font-size: max(0.6em, var(--text-xs));
      font-weight: 500;
    }
    .off {
      color: var(--good);
      font-size: max(0.6em, var(--text-xs));
    }
  `,
})
export class PriceComponent {
  readonly price = input.required<number>();
  readonly listPrice = input<number>();
  readonly showOff = input(false, { transform: booleanAttribute });

  protected readonly off = computed(() => percentOff(this.price(), this.listPrice() ?? 0));
}
