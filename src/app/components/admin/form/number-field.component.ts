import { booleanAttribute, Component, DEFAULT_CURRENCY_CODE, inject, input, model } from '@angular/core';
import { transformedValue, type FormValueControl } from '@angular/forms/signals';
import { toLatinDigits } from '#domain/text/digits';
import { findThousandsSign, NumberNotation } from '#app/platform/labels/number-notation';
import { FieldComponent, FieldControl, InputDirective } from './field.component.ts';

/**
 * Normalizes a typed number to ASCII digits and a dot. Undefined if it is negative, ambiguous or not a number. Either sign
 * can separate the decimals, but 1.500 could mean 1500 to those who have the dot among their `thousandsSigns`.
 */
export function parseNumber(text: string, { integer = false, thousandsSigns = '' }): string | undefined {
  const typed = toLatinDigits(text.trim());
  const sign = /^[1-9]\d{0,2}([.,])\d{3}$/.exec(typed)?.[1];
  if (sign && thousandsSigns.includes(sign)) return undefined;
  const plain = typed.replace(/[,٫]/, '.');
  if (!(integer ? /^\d*$/ : /^(\d+\.?\d*|\.\d+)?$/).test(plain)) return undefined;
  return plain.replace(/^\./, '0.').replace(/\.$/, '');
}

/**
 * A non-negative number or amount. Keeps the type of its field: a string field gets text ('' when empty), any other a
 * number (null when empty).
 */
@Component({
  selector: 'app-number-field',
  imports: [FieldComponent, InputDirective],
  template: `
    <app-field [control]="this">
      <div class="box">
        <input
          #input
          autocomplete="off"
          [appInput]="this"
          [inputMode]="signed() ? 'text' : integer() ? 'numeric' : 'decimal'"
          [disabled]="disabled()"
          [value]="text()"
          (input)="text.set(input.value)"
        />
        @if (money() || unit()) {
          <span class="unit">{{ money() ? currency : unit() }}</span>
        }
      </div>
    </app-field>
  `,
  styleUrl: './field.css',
})
export class NumberFieldComponent<T extends string | number | null>
  extends FieldControl
  implements FormValueControl<T>
{
  readonly value = model.required<T>();
  readonly integer = input(false, { transform: booleanAttribute });
  /** Also accepts negative numbers, with the full keyboard: the numeric one on iOS has no minus key. */
  readonly signed = input(false, { transform: booleanAttribute });
  /** Shows the shop's currency. */
  readonly money = input(false, { transform: booleanAttribute });
  readonly unit = input('');

  private readonly notation = inject(NumberNotation);

  protected readonly currency = inject(DEFAULT_CURRENCY_CODE);
  protected readonly text = transformedValue(this.value, {
    format: value => this.notation.write(value ?? ''),
    parse: (text: string) => {
      const sign = this.signed() && /^\s*-./.test(text) ? '-' : '';
      const number = parseNumber(text.replace(sign, ''), {
        integer: this.integer(),
        // The app can be in English on a German phone. Coordinates have no thousands.
        thousandsSigns: this.signed() ? '' : this.notation.thousandsSign() + findThousandsSign(),
      });
      if (number === undefined)
        return {
          error: {
            kind: 'parse',
            message: this.integer() ? 'ADMIN_KIT.integer' : 'ADMIN_PRODUCTS.enter_valid_number',
          },
        };
      if (typeof this.value() === 'string') return { value: (sign + number) as T };
      return { value: (number ? Number(sign + number) : null) as T };
    },
  });
}
