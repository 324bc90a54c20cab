import { Component, computed, Directive, ElementRef, inject, input, output } from '@angular/core';
import type { ValidationError } from '@angular/forms/signals';
import type { LabelKey, LabelOrText } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { TypedNumbersPipe } from './typed-numbers.pipe.ts';

const defaultMessages: Partial<Record<string, string>> = {
  required: 'CONTACT.required',
  min: 'ADMIN_KIT.min',
  max: 'ADMIN_KIT.max',
  maxLength: 'ADMIN_KIT.max_length',
};

/**
 * Returns the label of a validation error. The error's other properties are the label's parameters. The cast is needed
 * because Angular types messages as any text.
 */
export const errorLabel = ({ kind, message }: ValidationError): LabelKey =>
  (message ?? defaultMessages[kind] ?? 'ADMIN_KIT.invalid') as LabelKey;

let nextId = 0;

/** Inputs shared by the kit's form controls. `[formField]` sets all but `label` and `hint`. */
@Directive({ host: { '(focusout)': 'touch.emit()' } })
export abstract class FieldControl {
  readonly label = input.required<LabelOrText>();
  readonly hint = input<LabelOrText>();
  readonly disabled = input(false);
  readonly required = input(false);
  readonly touched = input(false);
  readonly errors = input<readonly ValidationError.WithOptionalFieldTree[]>([]);
  readonly touch = output();

  readonly id = `field-${nextId++}`;
  readonly error = computed(() => (this.touched() ? this.errors()[0] : undefined));
}

/** Puts `id` and the ARIA state of a control on its native element. */
@Directive({
  selector: '[appInput]',
  host: {
    '[id]': 'appInput().id',
    '[attr.aria-labelledby]': 'appInput().id + "-label"',
    '[attr.aria-describedby]': 'appInput().id + "-note"',
    '[attr.aria-invalid]': '!!appInput().error()',
    '[attr.aria-required]': '(supportsRequired && appInput().required()) || null',
  },
})
export class InputDirective {
  readonly appInput = input.required<FieldControl>();
  /** ARIA does not allow `aria-required` on a group. */
  protected readonly supportsRequired =
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.getAttribute('role') !== 'group';
}

/** Label, hint and error message around a control. */
@Component({
  selector: 'app-field',
  imports: [TranslatePipe, TypedNumbersPipe],
  template: `
    @let field = control();
    <label [id]="field.id + '-label'" [for]="field.id">{{ field.label() | translate }}</label>
    <ng-content />
    <p [id]="field.id + '-note'" [class.error]="field.error()">
      @if (field.error(); as error) {
        {{ errorLabel(error) | translate: (error | typedNumbers) }}
      } @else if (field.hint(); as hint) {
        {{ hint | translate }}
      }
    </p>
  `,
  styles: `
    :host {
      display: block;
    }
    label {
      position: var(--label-position, static);
      display: block;
      clip-path: var(--label-clip, none);
      margin-block-end: 6px;
      font-size: var(--text-s);
      font-weight: 600;
    }
    label::first-letter,
    p::first-letter {
      text-transform: uppercase;
    }
    p {
      margin: var(--space-xs) 0 0;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
    p:empty {
      display: none;
    }
    .error {
      color: var(--bad);
    }
  `,
})
export class FieldComponent {
  readonly control = input.required<FieldControl>();
  protected readonly errorLabel = errorLabel;
}
