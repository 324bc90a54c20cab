import { Component, input, output } from '@angular/core';
import type { OrderLine } from '#domain/order/order-line';
import { IonIcon } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { QuantityStepperComponent } from '../../ui/quantity-stepper/quantity-stepper.component.ts';

/** Sets how many items of an order line cannot be supplied. The bin marks the whole line. */
@Component({
  selector: 'app-unavailable-count',
  imports: [IonIcon, QuantityStepperComponent, TranslatePipe],
  host: { role: 'group', '[attr.aria-label]': 'line().name' },
  template: `
    <span>{{ label() | translate }}</span>
    <app-quantity-stepper
      [quantity]="count()"
      [min]="min()"
      [max]="line().quantity"
      (quantityChange)="countChange.emit($event)"
    />
    <button
      type="button"
      class="bare-button"
      [attr.aria-label]="'ORDER_SUMMARY.remove' | translate"
      (click)="countChange.emit(line().quantity)"
    >
      <ion-icon name="trash-outline" aria-hidden="true" />
    </button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--space-xs);
      justify-self: stretch;
    }
    span {
      flex: 1;
      font-size: var(--text-s);
    }
    ion-icon {
      color: var(--bad);
      font-size: 20px;
    }
  `,
})
export class UnavailableCountComponent {
  readonly line = input.required<OrderLine>();
  readonly count = input.required<number>();
  readonly min = input(0);
  readonly label = input<LabelKey>('EDIT_ORDER.unavailable_qty');
  readonly countChange = output<number>();
}
