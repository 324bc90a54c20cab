import { Component, model, signal } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { FieldComponent, FieldControl, InputDirective } from '#app/components/admin/form/field.component';

/** A list of keywords, shown as chips. */
@Component({
  selector: 'app-keywords-field',
  imports: [FieldComponent, InputDirective, IonButton, IonIcon, TranslatePipe],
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
      <div class="chips">
        @for (word of value(); track $index) {
          <button
            type="button"
            class="bare-button"
            [attr.aria-label]="('ADMIN_SETTINGS.remove' | translate) + ': ' + word"
            [disabled]="disabled()"
            (click)="remove($index)"
          >
            <span>
              <bdi>{{ word }}</bdi>
              <ion-icon name="close" aria-hidden="true" />
            </span>
          </button>
        }
      </div>
    </app-field>
  `,
  styleUrl: '../../../components/admin/form/field.css',
  styles: `
    ion-button {
      margin: -1px 0;
    }
    .chips {
      display: flex;
      flex-wrap: wrap;
      column-gap: var(--space-s);
    }
    .chips span {
      display: flex;
      align-items: center;
      gap: var(--space-xs);
      padding: 6px var(--space-m);
      border-radius: var(--radius-full);
      background: var(--color-divider);
      font-size: var(--text-s);
      font-weight: 600;
      overflow-wrap: anywhere;
    }
  `,
  host: { class: 'full' },
})
export class KeywordsFieldComponent extends FieldControl implements FormValueControl<readonly string[]> {
  readonly value = model<readonly string[]>([]);
  protected readonly keyword = signal('');

  protected add(input: HTMLInputElement): void {
    if (input.value) this.value.update(words => [...words, input.value]);
    this.keyword.set((input.value = ''));
    input.focus();
  }

  protected remove(index: number): void {
    this.value.update(words => words.toSpliced(index, 1));
  }
}
