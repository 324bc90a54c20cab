import { booleanAttribute, Component, computed, input, model, signal } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { acceptsSuggestion } from '#app/platform/device/accepts-suggestion';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { FieldComponent, FieldControl, InputDirective } from './field.component.ts';

/**
 * A list of short texts, such as the values of a filter. The text being typed is the last one of the value, so that a
 * save does not lose it. Enter or the Add button moves it to the list and empties the input.
 */
@Component({
  selector: 'app-tags-field',
  imports: [FieldComponent, InputDirective, IonButton, IonIcon, TranslatePipe],
  template: `
    <app-field [control]="this">
      <div class="entry">
        <div class="box">
          <input
            #input
            autocomplete="off"
            enterkeyhint="done"
            [appInput]="this"
            [inputMode]="inputMode()"
            [disabled]="disabled()"
            (input)="type(input.value)"
            (paste)="addLines($event, input)"
            (keydown.enter)="acceptsSuggestion($event) || add(input)"
          />
        </div>
        <ion-button fill="outline" [disabled]="!typedTags().length" (click)="add(input)">
          {{ 'SHARED.add' | translate }}
        </ion-button>
      </div>
      @if (addedTags().length) {
        <ul>
          @for (tag of addedTags(); track $index) {
            <li>
              <bdi>{{ tag }}</bdi>
              <button
                type="button"
                class="bare-button"
                [attr.aria-label]="('ADMIN_SETTINGS.remove' | translate) + ': ' + tag"
                [disabled]="disabled()"
                (click)="value.set(value().toSpliced($index, 1))"
              >
                <ion-icon name="close" aria-hidden="true" />
              </button>
            </li>
          }
        </ul>
      }
    </app-field>
  `,
  styleUrl: './field.css',
  styles: `
    .entry,
    ul {
      display: flex;
      gap: var(--space-s);
    }
    .box {
      flex: 1;
    }
    ion-button {
      min-block-size: var(--touch-target);
      margin: 0;
    }
    ul {
      flex-wrap: wrap;
      margin: var(--space-m) 0 0;
      padding: 0;
    }
    li {
      display: flex;
      align-items: center;
      padding-inline-start: var(--space-m);
      border-radius: var(--radius-s);
      background: var(--color-background);
      font-weight: 600;
      overflow-wrap: anywhere;
    }
  `,
  host: { class: 'full' },
})
export class TagsFieldComponent extends FieldControl implements FormValueControl<readonly string[]> {
  readonly value = model<readonly string[]>([]);
  readonly lowercase = input(false, { transform: booleanAttribute });
  readonly inputMode = input<'text' | 'tel'>('text');

  /** Separates the entries of a text that contains several. */
  readonly split = input((text: string): readonly string[] => text.split(/[\r\n]+/));

  /** Empty while there is nothing valid to add. */
  protected readonly typedTags = signal<readonly string[]>([]);
  protected readonly addedTags = computed(() => {
    const [tags, typed] = [this.value(), this.typedTags()];
    const start = tags.length - typed.length;
    return typed.every((tag, index) => tags[start + index] === tag) ? tags.slice(0, start) : tags;
  });

  protected readonly acceptsSuggestion = acceptsSuggestion;

  protected type(text: string): void {
    const added = this.addedTags();
    const typed = this.split()(text).filter(tag => tag.trim());
    this.typedTags.set(this.lowercase() ? typed.map(tag => tag.toLowerCase()) : typed);
    this.value.set([...added, ...this.typedTags()]);
  }

  /** Adds each line of a pasted column. The text field itself would join them. */
  protected addLines(event: ClipboardEvent, field: HTMLInputElement): void {
    const text = event.clipboardData?.getData('text').trim() ?? '';
    if (!/[\r\n]/.test(text)) return;
    event.preventDefault();
    this.type(`${field.value}\n${text}`);
    this.add(field);
  }

  protected add(field: HTMLInputElement): void {
    if (!this.typedTags().length) return;
    this.typedTags.set([]);
    field.value = '';
    field.focus();
  }
}
