import { afterRenderEffect, Component, computed, ElementRef, inject, input } from '@angular/core';

/** The first check of a form that failed. Create a new one per attempt, so that the field gets the focus again. */
export interface FieldError<Field extends string = string> {
  field: Field;
  /** Translated text. */
  message: string;
}

const FOCUSABLE = 'input:not([type=hidden]), textarea, select, button, [tabindex]';

let nextId = 0;

/**
 * Shows a form's error under the field it belongs to, and moves the focus there. Place it directly after the field:
 * `<ion-input … /> <app-field-error field="city" [error]="error()" />`. Staff forms get this from the admin kit.
 */
@Component({
  selector: 'app-field-error',
  template: '{{ shownError()?.message }}',
  host: { role: 'alert', '[id]': 'id', '[class.shown]': 'shownError()' },
  styles: `
    :host {
      display: none;
      /* A form that spaces its fields with a gap sets --field-gap, to keep the message close to its field. */
      margin-block-start: calc(var(--space-xs) - var(--field-gap, 0px));
      color: var(--bad);
      font-size: var(--text-s);
      font-weight: 600;
    }
    :host(.shown) {
      display: block;
    }
    :host::first-letter {
      text-transform: uppercase;
    }
  `,
})
export class FieldErrorComponent {
  readonly field = input.required<string>();
  readonly error = input.required<FieldError | undefined>();

  protected readonly id = `field-error-${nextId++}`;
  protected readonly shownError = computed(() =>
    this.error()?.field === this.field() ? this.error() : undefined,
  );

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterRenderEffect(onCleanup => {
      if (!this.shownError()) return;
      const control = this.findControl();
      control?.setAttribute('aria-describedby', this.id);
      if (control?.matches('input, textarea, select')) control.setAttribute('aria-invalid', 'true');
      control?.focus({ preventScroll: true });
      this.host.scrollIntoView({ block: 'center', behavior: 'smooth' });
      onCleanup(() => {
        control?.removeAttribute('aria-describedby');
        control?.removeAttribute('aria-invalid');
      });
    });
  }

  private findControl(): HTMLElement | null | undefined {
    const field = this.host.previousElementSibling;
    if (field instanceof HTMLElement && field.matches(FOCUSABLE)) return field;
    return field?.querySelector<HTMLElement>(FOCUSABLE) ?? field?.shadowRoot?.querySelector(FOCUSABLE);
  }
}
