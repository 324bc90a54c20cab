import { Component, computed, type ElementRef, input, model, signal, viewChild } from '@angular/core';
import { digitsOf } from '#domain/text/digits';

const length = 6;

/**
 * Six slots for the digits of a code. One real field lies over them, so that a phone's keyboard, its offer to fill in
 * the code from the message, and pasting work as everywhere.
 */
@Component({
  selector: 'app-one-time-code',
  template: `
    @for (digit of digits(); track $index) {
      <span [class.next]="isFocused() && $index === next()">{{ digit }}</span>
    }
    <input
      #field
      type="tel"
      inputmode="numeric"
      autocomplete="one-time-code"
      [attr.aria-label]="label()"
      [value]="code()"
      (input)="take(field.value)"
      (paste)="paste($event)"
      (focus)="isFocused.set(true)"
      (blur)="isFocused.set(false)"
      (click)="goToEnd()"
    />
  `,
  styleUrl: './one-time-code.component.css',
})
export class OneTimeCodeComponent {
  readonly code = model('');
  readonly label = input('');

  protected readonly isFocused = signal(false);
  protected readonly digits = computed(() => Array.from({ length }, (_, slot) => this.code()[slot] ?? ''));
  protected readonly next = computed(() => Math.min(this.code().length, length - 1));
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  focus(): void {
    this.field().nativeElement.focus();
  }

  protected take(written: string): void {
    const field = this.field().nativeElement;
    this.code.set(digitsOf(written).slice(0, length));
    field.value = this.code(); // the binding does not notice what was refused
    if (this.code().length === length) field.blur();
  }

  /** A whole new code, also over a wrong one. */
  protected paste(event: ClipboardEvent): void {
    event.preventDefault();
    this.take(event.clipboardData?.getData('text') ?? '');
  }

  /** The cursor is not to be seen, so it always stands where the next digit goes. */
  protected goToEnd(): void {
    this.field().nativeElement.setSelectionRange(length, length);
  }
}
