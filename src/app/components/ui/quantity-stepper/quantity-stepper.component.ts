import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** − 2 + in small. Each sign owns half of the field, number included, so that a thumb hits it. */
@Component({
  selector: 'app-quantity-stepper',
  imports: [TranslatePipe],
  template: `
    <button
      type="button"
      class="bare-button"
      [disabled]="quantity() <= min()"
      [attr.aria-label]="'SHARED.one_less' | translate"
      (click)="quantityChange.emit(quantity() - 1)"
    >
      −
    </button>
    @if (typed()) {
      <button type="button" class="bare-button number" (click)="typing.emit()">{{ quantity() }}</button>
    } @else {
      <output>{{ quantity() }}</output>
    }
    <button
      type="button"
      class="bare-button more"
      [class.faded]="isFull()"
      [attr.aria-label]="'SHARED.one_more' | translate"
      (click)="addOne()"
    >
      +
    </button>
  `,
  styles: `
    :host {
      position: relative;
      display: inline-grid;
      grid-template-columns: repeat(2, minmax(var(--touch), 1fr));
      place-content: center;
      min-inline-size: 84px;
      block-size: 34px;
      border-radius: var(--radius-s);
      background: var(--brand-strong);
      color: var(--on-brand);
      font-size: var(--text-m);
      font-weight: 700;
      user-select: none;
    }
    button {
      justify-content: flex-start;
      padding-inline: var(--space-m);
    }
    .more {
      justify-content: flex-end;
    }
    :host:has(.number) {
      grid-template-columns: repeat(3, var(--touch));
    }
    .number {
      justify-content: center;
    }
    output {
      position: absolute;
      inset: 0;
      display: grid;
      place-content: center;
      pointer-events: none;
    }
    button:disabled,
    .faded {
      color: rgb(255 255 255 / 45%);
    }
  `,
})
export class QuantityStepperComponent {
  /** As the screen knows it, which may ask before it lets the last piece go. */
  readonly quantity = input.required<number>();
  readonly quantityChange = output<number>();
  /** 0 lets the last piece go, as in the cart; 1 where something is about to be bought. */
  readonly min = input(0);
  readonly max = input(Infinity);
  /** A tap on the number asks for another one. */
  readonly typed = input(false, { transform: booleanAttribute });
  readonly typing = output();
  /** Somebody wants more than there is: the screen says why not. */
  readonly maxReached = output<void>();

  protected readonly isFull = computed(() => this.quantity() >= this.max());

  protected addOne(): void {
    if (this.isFull()) this.maxReached.emit();
    else this.quantityChange.emit(this.quantity() + 1);
  }
}
