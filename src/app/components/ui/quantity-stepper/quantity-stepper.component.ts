import { ApplicationRef, booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** A compact "− 2 +" control. Each button's hit area covers half of it, including the number. */
@Component({
  selector: 'app-quantity-stepper',
  imports: [TranslatePipe],
  template: `
    <button
      type="button"
      class="bare-button"
      [disabled]="quantity() <= min()"
      [attr.aria-label]="'SHARED.one_less' | translate"
      (click)="changeBy(-1)"
    >
      −
    </button>
    @if (editable()) {
      <button type="button" class="bare-button number" (click)="editRequested.emit()">
        {{ quantity() }}
      </button>
    } @else {
      <output>{{ quantity() }}</output>
    }
    <button
      type="button"
      class="bare-button more"
      [class.faded]="isAtMax()"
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
      grid-template-columns: repeat(2, minmax(var(--touch-target), 1fr));
      place-content: center;
      min-inline-size: 84px;
      block-size: 34px;
      border-radius: var(--radius-s);
      background: var(--brand-soft);
      color: var(--brand-strong);
      font-size: var(--text-m);
      font-weight: 700;
      user-select: none;
    }
    button {
      justify-content: flex-start;
      padding-inline: var(--space-m);
      border-radius: var(--radius-s);
    }
    button:active {
      background: var(--pressed);
    }
    .more {
      justify-content: flex-end;
    }
    :host:has(.number) {
      grid-template-columns: repeat(3, var(--touch-target));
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
      color: var(--color-outline);
    }
  `,
})
export class QuantityStepperComponent {
  /** Controlled by the parent, which may ask for confirmation before removing the last unit. */
  readonly quantity = input.required<number>();
  readonly quantityChange = output<number>();
  /** 0 allows removing the item, as in the cart. Use 1 when choosing a quantity to buy. */
  readonly min = input(0);
  readonly max = input(Infinity);
  /** Makes the number a button that emits `editRequested`. */
  readonly editable = input(false, { transform: booleanAttribute });
  readonly editRequested = output();
  /** Emitted when "+" is tapped at the maximum, so that the parent can explain the limit. */
  readonly maxReached = output();

  protected readonly isAtMax = computed(() => this.quantity() >= this.max());
  private readonly application = inject(ApplicationRef);

  protected addOne(): void {
    if (this.isAtMax()) this.maxReached.emit();
    else this.changeBy(1);
  }

  /** Renders at once: on a busy phone the next tap can come before Angular does, and would start from the old quantity. */
  protected changeBy(difference: number): void {
    this.quantityChange.emit(this.quantity() + difference);
    this.application.tick();
  }
}
