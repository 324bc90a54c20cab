import { Component, input, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { FieldComponent, FieldControl, InputDirective } from './field.component.ts';

/** One line of text, several with `rows`, or a date as "2026-12-31". */
@Component({
  selector: 'app-text-field',
  imports: [FieldComponent, InputDirective],
  template: `
    <app-field [control]="this">
      <div class="box">
        @if (rows(); as rows) {
          <textarea
            #area
            [appInput]="this"
            [rows]="rows"
            [disabled]="disabled()"
            [value]="value()"
            (input)="value.set(area.value)"
          ></textarea>
        } @else {
          <input
            #line
            autocomplete="off"
            [appInput]="this"
            [type]="type()"
            [attr.min]="earliest()"
            [disabled]="disabled()"
            [value]="value()"
            (input)="value.set(line.value)"
          />
        }
      </div>
    </app-field>
  `,
  styleUrl: './field.css',
})
export class TextFieldComponent extends FieldControl implements FormValueControl<string> {
  readonly value = model('');
  readonly type = input<'text' | 'email' | 'tel' | 'url' | 'password' | 'date' | 'datetime-local'>('text');
  /** The first date that the date picker offers. A stored date may be earlier. */
  readonly earliest = input<string>();
  readonly rows = input(0);
}
