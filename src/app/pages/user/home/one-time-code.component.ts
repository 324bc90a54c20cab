import { Component, computed, type ElementRef, input, model, signal, viewChild } from '@angular/core';
import { extractDigits } from '#domain/text/digits';

const length = 6;

/**
 * Six boxes for the digits of a one-time code. A single transparent input covers them, so that the keyboard,
 * SMS autofill and pasting work normally.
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
      (input)="setCode(field.value)"
      (paste)="paste($event)"
      (focus)="isFocused.set(true)"
      (blur)="isFocused.set(false)"
      (click)="moveCaretToEnd()"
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

  protected setCode(text: string): void {
    const field = this.field().nativeElement;
    this.code.set(extractDigits(text).slice(0, length));
    field.value = this.code(); // the binding misses input that was filtered out
    if (this.code().length === length) field.blur();
  }

  /** Replaces the whole code with the pasted text. */
  protected paste(event: ClipboardEvent): void {
    event.preventDefault();
    this.setCode(event.clipboardData?.getData('text') ?? '');
  }

  /** The caret is invisible, so it always stays at the end. */
  protected moveCaretToEnd(): void {
    this.field().nativeElement.setSelectionRange(length, length);
  }
}
