import { Component, inject, input, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { FieldComponent, FieldControl } from '#app/components/admin/form/field.component';
import { IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import type { SelectCategoriesResult } from '../../select-categories/select-categories.page.ts';

/** The ids of the categories or brands to which a filter applies. Shows their number and opens the picker. */
@Component({
  selector: 'app-links-field',
  imports: [FieldComponent, IonIcon, TranslatePipe],
  template: `
    <app-field [control]="this">
      <button
        type="button"
        class="bare-button"
        [id]="id"
        [attr.aria-describedby]="id + '-count'"
        (click)="choose()"
      >
        <span [id]="id + '-count'">
          {{
            (type() === 'brands' ? 'ADD_FILTER.brands_linked' : 'ADD_FILTER.categories_linked')
              | translate: { count: value().length }
          }}
        </span>
        <ion-icon name="chevron-forward" aria-hidden="true" />
      </button>
    </app-field>
  `,
  styles: `
    button {
      justify-content: space-between;
      inline-size: 100%;
      padding-inline: var(--space-m);
      border: 1px solid var(--color-outline);
      border-radius: var(--radius-s);
    }
  `,
})
export class LinksFieldComponent extends FieldControl implements FormValueControl<readonly string[]> {
  readonly value = model<readonly string[]>([]);
  readonly type = input.required<'categories' | 'brands'>();

  private readonly modals = inject(ModalPages);

  /** Subcategories count only under a checked category. What is not offered, such as a hidden category, stays linked. */
  protected async choose(): Promise<void> {
    const result: SelectCategoriesResult | undefined = await this.modals.open('select-categories', {
      componentProps: { type: this.type(), linkedList: this.value() },
    });
    if (!result?.list.length) return;
    const offered = new Set(result.list.flatMap(entry => [entry, ...entry.sublist]).map(({ id }) => id));
    const entries = result.list.filter(({ active }) => active).flatMap(entry => [entry, ...entry.sublist]);
    this.value.update(ids => [
      ...ids.filter(id => !offered.has(id)),
      ...entries.filter(({ active }) => active).map(({ id }) => id),
    ]);
  }
}
