import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import type { OrderLine } from '#domain/order/order-line';
import { lineSubtotal } from '#domain/pricing/line-amounts';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ItemDescriptionComponent } from '../../cart/item-description/item-description.component.ts';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive.ts';

/** One line of a placed order: image, name, quantity and price. Projected content goes below the quantity. */
@Component({
  selector: 'app-order-line',
  imports: [CurrencyPipe, ImagePreloaderDirective, ItemDescriptionComponent, TranslatePipe],
  template: `
    <div class="summary">
      <img [targetSource]="line().img?.mob || line().img?.url || ''" alt="" width="60" height="60" />
      <div>
        <app-item-description [line]="line()" />
        <p>
          {{ quantityLabel() | translate }}: {{ quantity() ?? line().quantity }}
          @if (line().totalPieces && quantity() === undefined) {
            ({{ 'SHARED.pieces' | translate: { count: line().totalPieces } }})
          }
        </p>
      </div>
      @if (line().orderType === 'free') {
        <b class="free">{{ 'SHARED.free' | translate }}</b>
      } @else if (shownPrice(); as amount) {
        <b class="amount">{{ amount | currency }}</b>
      }
      @if (selectable()) {
        <button type="button" [attr.aria-label]="line().name" (click)="selected.emit()"></button>
      }
    </div>
    <div class="details"><ng-content /></div>
  `,
  styles: `
    :host {
      display: block;
      padding-block: var(--space-xs);
    }
    :host(:not(:first-of-type)) {
      padding-block-start: var(--space-m);
      border-block-start: 1px solid var(--color-divider);
    }
    .summary {
      position: relative;
      display: grid;
      grid-template-columns: 60px minmax(0, 1fr) auto;
      align-items: center;
      gap: var(--space-m);
    }
    img {
      align-self: start;
      border-radius: var(--radius-m);
      background: var(--color-background);
      object-fit: contain;
    }
    p {
      margin: 0;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
    .free {
      color: var(--good);
      text-transform: uppercase;
    }
    button {
      position: absolute;
      inset: 0;
      background: none;
    }
    .details {
      display: grid;
      justify-items: start;
      gap: var(--space-xs);
      margin-inline-start: calc(60px + var(--space-m));
    }
    .details:not(:empty) {
      margin-block-start: var(--space-xs);
    }
  `,
})
export class OrderLineComponent {
  readonly line = input.required<OrderLine>();
  /** These two replace the line's own quantity and price. A price of 0 is not shown. */
  readonly quantity = input<number>();
  readonly price = input<number>();
  readonly quantityLabel = input<LabelKey>('ORDER_DETAILS.qty');
  readonly selectable = input(false, { transform: booleanAttribute });
  readonly selected = output();

  protected readonly shownPrice = computed(() => this.price() ?? lineSubtotal(this.line()));
}
