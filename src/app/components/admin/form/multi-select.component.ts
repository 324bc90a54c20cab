import { Component, computed, input, model, signal } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { FieldComponent, FieldControl, InputDirective } from './field.component.ts';
import type { SelectOption } from './select-field.component.ts';

const MAX_CHIPS = 12;

/** Several choices: chips for a few options, a searchable checklist for many. The value is a list of ids. */
@Component({
  selector: 'app-multi-select',
  imports: [FieldComponent, InputDirective, TranslatePipe],
  template: `
    <app-field [control]="this">
      @if (isLong()) {
        @let searchLabel = 'HELP.search' | translate;
        <div class="box">
          <input
            #input
            type="search"
            [placeholder]="searchLabel"
            [attr.aria-label]="searchLabel"
            (input)="search.set(input.value)"
          />
          <span class="unit">{{ value().length }}/{{ options().length }}</span>
        </div>
      }
      <div role="group" tabindex="-1" [class]="isLong() ? 'checklist' : 'chips'" [appInput]="this">
        @for (option of matches(); track option.id) {
          <label>
            <input
              type="checkbox"
              [checked]="value().includes(option.id)"
              [disabled]="disabled()"
              (change)="toggle(option.id)"
            />
            <bdi>{{ option.name }}</bdi>
          </label>
        } @empty {
          <p>{{ 'SHARED.no_data_to_show' | translate }}</p>
        }
      </div>
    </app-field>
  `,
  styleUrl: './field.css',
  styles: `
    label {
      display: flex;
      align-items: center;
      gap: var(--space-s);
      min-block-size: var(--touch-target);
      padding-inline: var(--space-m);
      cursor: pointer;
    }
    [type='checkbox'] {
      flex: none;
      inline-size: 18px;
      block-size: 18px;
      margin: 0;
      accent-color: var(--brand-strong);
    }
    .chips {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-s);
    }
    .chips label {
      gap: 6px;
      padding-inline: var(--space-s);
      font-size: var(--text-s);
      font-weight: 600;
      border: 1px solid var(--color-inactive);
      border-radius: var(--radius-s);
    }
    .chips label:has(:checked) {
      border-color: var(--brand);
      background: var(--brand-soft);
    }
    .checklist {
      max-block-size: 15.25rem; /* cuts a row in half to show that it scrolls */
      margin-block-start: var(--space-xs);
      overflow-y: auto;
    }
  `,
  host: { class: 'full' },
})
export class MultiSelectComponent extends FieldControl implements FormValueControl<readonly string[]> {
  readonly value = model<readonly string[]>([]);
  readonly options = input.required<readonly SelectOption[]>();

  protected readonly search = signal('');
  protected readonly isLong = computed(() => this.options().length > MAX_CHIPS);
  protected readonly matches = computed(() => {
    const text = this.search().trim().toLowerCase();
    return this.options().filter(({ name }) => name.toLowerCase().includes(text));
  });

  /** Keeps the order of the options, and any stored ids that are no longer offered. */
  protected toggle(id: string): void {
    const selected = new Set(this.value());
    if (!selected.delete(id)) selected.add(id);
    const ordered = new Set([...this.options().map(option => option.id), ...selected]);
    this.value.set([...ordered].filter(each => selected.has(each)));
  }
}
