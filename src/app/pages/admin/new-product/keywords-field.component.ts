/*
 * Edits a list of strings as chips. Each keystroke copies the input's text into a signal, which
 * enables the button; Enter or a click appends the text to the value model, and a chip's remove
 * event drops the entry at its index. Both changes replace the array instead of altering it, so
 * the model signal notices them.
 */
import { Component, model, signal } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { FieldComponent, FieldControl, InputDirective } from '#app/components/admin/form/field.component';
import { ChipListComponent } from './chip-list.component.ts';

/** A list of keywords, shown as chips. */
@Component({
  selector: 'app-keywords-field',
  imports: [ChipListComponent, FieldComponent, InputDirective, IonButton, TranslatePipe],
  template: `
    <app-field [control]="this">
      <div class="box">
        <input
          #input
          autocomplete="off"
          enterkeyhint="enter"
          [appInput]="this"
          [disabled]="disabled()"
          [value]="keyword()"
          (input)="keyword.set(input.value)"
          (keydown.enter)="add(input)"
        />
        <ion-button fill="clear" size="small" [disabled]="!keyword()" (click)="add(input)">
          {{ 'NEW_PRODUCT.add' | translate }}
        </ion-button>
      </div>
      <app-chip-list [names]="value()" [disabled]="disabled()" (remove)="remove($event)" />
    </app-field>
  `,
  styleUrl: '../../../components/admin/form/field.css',
  styles: `
    ion-button {
      margin: -1px 0;
    }
  `,
  host: { class: 'full' },
})
export class KeywordsFieldComponent extends FieldControl implements FormValueControl<readonly string[]> {
  readonly value = model<readonly string[]>([]);
  protected readonly keyword = signal('');

  protected add(input: HTMLInputElement): void {
    if (input.value) this.value.update(words => [...words, input.value]);
    // Empties the element at once, not at the next rendering, so a second Enter right after the
    // first finds no text and adds nothing.
    this.keyword.set((input.value = ''));
    input.focus();
  }

  protected remove(index: number): void {
    // Copies the list without the entry: index 1 of ['a', 'b', 'c'] gives ['a', 'c'].
    this.value.update(words => words.toSpliced(index, 1));
  }
}
