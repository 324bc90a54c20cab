import { Component, computed, input, linkedSignal } from '@angular/core';
import type { LineCounts } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import {
  calcReturnPrice,
  endsWithReturn,
  newlyReturnedLines,
  returnableCounts,
} from '#domain/order/returned-items';
import { ADMIN_KIT } from '#app/components/admin/index';
import { OrderLineComponent } from '#app/components/order/order-line/order-line.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { QuantityStepperComponent } from '#app/components/ui/quantity-stepper/quantity-stepper.component';
import { IonButton } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** A modal in which staff choose what has come back of an order. Returns how many items of each line have, in all. */
@Component({
  selector: 'app-return-items',
  imports: [ADMIN_KIT, CurrencyPipe, IonButton, OrderLineComponent, QuantityStepperComponent, TranslatePipe],
  template: `
    <app-admin-page
      modal
      heading="SHARED.returned"
      [doneLabel]="hasChosen() ? 'ADMIN_PRODUCTS.next' : undefined"
      (done)="close(returned())"
    >
      <app-section>
        <div class="full lines">
          <!-- Staff choose each membership and subscription themselves. -->
          @if (!order().products.some(endsWithReturn)) {
            <ion-button size="small" fill="outline" (click)="returned.set(returnable())">
              {{ 'TEMPLATES_MODAL.select_all' | translate }}
            </ion-button>
          }
          @for (line of order().products; track $index) {
            @if (returnable()[$index]; as max) {
              <app-order-line quantityLabel="EDIT_ORDER.ordered_qty" [line]="line">
                <div class="count" role="group" [attr.aria-label]="line.name">
                  {{ 'EDIT_ORDER.returned_qty' | translate }}
                  <app-quantity-stepper
                    [quantity]="returned()[$index] ?? 0"
                    [min]="order().returned?.[$index] ?? 0"
                    [max]="max"
                    (quantityChange)="setCount($index, $event)"
                  />
                </div>
                @if (endsWithReturn(line)) {
                  <small>{{ 'EDIT_ORDER.ends_with_return' | translate }}</small>
                }
              </app-order-line>
            }
          }
        </div>
      </app-section>
      @if (hasChosen()) {
        <p footer>
          {{ 'ORDER_DETAILS.total_amount' | translate }}
          <b class="amount">{{ price() | currency }}</b>
        </p>
      }
    </app-admin-page>
  `,
  styleUrl: '../../../shared/edit-order/edit-order.page.css',
  styles: `
    ion-button {
      justify-self: end;
    }
    .count {
      display: flex;
      align-items: center;
      justify-content: space-between;
      justify-self: stretch;
      font-size: var(--text-s);
    }
    small {
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
  `,
})
export default class ReturnItemsPage {
  readonly order = input.required<Order>();

  protected readonly close = modalCloser();
  protected readonly endsWithReturn = endsWithReturn;
  protected readonly returnable = computed(() => returnableCounts(this.order()));
  protected readonly returned = linkedSignal((): LineCounts => this.order().returned ?? {});
  protected readonly hasChosen = computed(() => newlyReturnedLines(this.order(), this.returned()).length > 0);
  protected readonly price = computed(
    () => calcReturnPrice(this.order(), this.returned()) - (this.order().returnedPrice ?? 0),
  );

  protected setCount(index: number, count: number): void {
    this.returned.update(counts => ({ ...counts, [index]: count }));
  }
}
