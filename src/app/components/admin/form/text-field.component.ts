import { Component, input, model, signal } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { eyeOffOutline, eyeOutline } from 'ionicons/icons';
import { IonIcon } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { FieldComponent, FieldControl, InputDirective } from './field.component.ts';

/** One line of text, several with `rows`, or a date as "2026-12-31". */
@Component({
  selector: 'app-text-field',
  imports: [FieldComponent, InputDirective, IonIcon, TranslatePipe],
  template: `
    <app-field [control]="this">
      <div class="box">
        @if (prefix()) {
          <span class="prefix">
            <span class="amount">{{ prefix() }}</span>
          </span>
        }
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
            [attr.placeholder]="placeholder() ? (placeholder()! | translate) : null"
            [attr.min]="earliest()"
            [type]="isRevealed() ? 'text' : type()"
            [disabled]="disabled()"
            [value]="value()"
            (input)="value.set(line.value)"
          />
          @if (type() === 'password') {
            <button
              type="button"
              class="bare-button reveal"
              [attr.aria-label]="'SHARED.view' | translate"
              [attr.aria-pressed]="isRevealed()"
              (click)="isRevealed.set(!isRevealed())"
            >
              <ion-icon [icon]="isRevealed() ? icons.eyeOffOutline : icons.eyeOutline" aria-hidden="true" />
            </button>
          }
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
  readonly placeholder = input<LabelKey>();
  /** Fixed text in front of the value, such as a country code. */
  readonly prefix = input('');

  protected readonly isRevealed = signal(false);
  protected readonly icons = { eyeOffOutline, eyeOutline };
}
