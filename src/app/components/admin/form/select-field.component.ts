import { Component, input, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { FieldComponent, FieldControl, InputDirective } from './field.component.ts';

/** Most stored records fit as they are. `name` is display text, not a label key. */
export interface SelectOption {
  id: string;
  name: string;
}

/** One choice out of a list. */
@Component({
  selector: 'app-select-field',
  imports: [FieldComponent, InputDirective, TranslatePipe],
  template: `
    <app-field [control]="this">
      <div class="box">
        <select #select [appInput]="this" [disabled]="disabled()" (change)="value.set(select.value)">
          <option value="" [hidden]="required()" [selected]="!value()">
            {{ 'SHARED.select' | translate }}
          </option>
          @for (option of options(); track option.id) {
            <option [value]="option.id" [selected]="option.id === value()">{{ option.name }}</option>
          }
        </select>
      </div>
    </app-field>
  `,
  styleUrl: './field.css',
  styles: `
    .box {
      padding-inline-end: var(--space-s);
    }
  `,
})
export class SelectFieldComponent extends FieldControl implements FormValueControl<string> {
  readonly value = model('');
  readonly options = input.required<readonly SelectOption[]>();
}
