/*
 * Lets the user pick categories and subcategories in one flat list of ids. The categories come
 * from `EditorChoices`, while subcategories are read per category when it is expanded and cached
 * in `subcategories`. When the categories arrive, an effect looks for chosen ids that are not
 * among them by reading one parent after another. Chips and names are derived from `chosen`, which
 * holds only the ids whose records are loaded so far.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, effect, inject, model, signal, untracked } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import type { Category, Subcategory } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import { FieldComponent, FieldControl, InputDirective } from '#app/components/admin/form/field.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { ListFilterPipe } from '#app/components/ui/pipes/list-filter.pipe';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { IonIcon, IonSpinner } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { Categories } from '#app/services/product/categories';
import { ChipListComponent } from './chip-list.component.ts';
import { EditorChoices } from './editor-choices.ts';

/** The tree of categories and subcategories. The value holds the ids of both; ids that are not offered are kept. */
@Component({
  selector: 'app-category-field',
  imports: [
    ChipListComponent,
    EmptyStateComponent,
    FieldComponent,
    InputDirective,
    IonIcon,
    IonSpinner,
    LoadingStateComponent,
    NgTemplateOutlet,
    StatusChipComponent,
    TranslatePipe,
  ],
  templateUrl: './category-field.component.html',
  styleUrls: ['../../../../components/admin/form/field.css', './category-field.component.css'],
  host: { class: 'full' },
})
export class CategoryFieldComponent extends FieldControl implements FormValueControl<readonly string[]> {
  readonly value = model<readonly string[]>([]);

  protected readonly choices = inject(EditorChoices);
  private readonly service = inject(Categories);

  protected readonly search = signal('');
  protected readonly matches = computed(() =>
    new ListFilterPipe().transform(this.choices.categories() ?? [], this.search().trim()),
  );
  /** By category id. Null if they could not be read. */
  protected readonly subcategories = signal<Partial<Record<string, readonly WithId<Subcategory>[] | null>>>(
    {},
  );
  protected readonly expanded = signal<Partial<Record<string, boolean>>>({});
  private readonly chosen = computed(() => {
    const loaded = [this.choices.categories(), ...Object.values(this.subcategories())].flatMap(
      list => list ?? [],
    );
    // Keeps the order of the value and drops ids without a loaded record. With ['drinks', 'green']
    // and 'green' not yet read, the result is the record of 'drinks' alone.
    return this.value().flatMap(id => loaded.find(record => record.id === id) ?? []);
  });
  /** Customers who open such a category get its subcategories instead of its own products. */
  protected readonly isOnlyInParents = computed(() => {
    const parents = this.choices.categories()?.filter(({ isSubcategories }) => isSubcategories) ?? [];
    // The length check is needed because `every` is true for an empty list. An id that is no
    // parent, such as a subcategory or an unknown one, makes the result false.
    return this.value().length > 0 && this.value().every(id => parents.some(parent => parent.id === id));
  });
  protected readonly chosenNames = computed(() => this.chosen().map(({ name }) => name));

  constructor() {
    super();
    effect(() => {
      const categories = this.choices.categories();
      // `expandChosen` reads the value and the cache before its first await. Untracked, they do
      // not become dependencies; otherwise each toggle would start the search again.
      if (categories) untracked(() => void this.expandChosen(categories));
    });
  }

  protected toggle(id: string): void {
    this.value.update(ids => (ids.includes(id) ? ids.filter(each => each !== id) : [...ids, id]));
  }

  protected removeChosen(index: number): void {
    // The index counts the loaded records, not the value. With the value ['gone', 'toys'] and only
    // 'toys' loaded, index 0 removes 'toys'.
    this.toggle(this.chosen()[index].id);
  }

  protected async toggleExpanded(categoryId: string): Promise<void> {
    this.expanded.update(all => ({ ...all, [categoryId]: !all[categoryId] }));
    // The flag has been flipped already, so this reads on opening and not on closing.
    if (this.expanded()[categoryId]) await this.getSubcategories(categoryId);
  }

  /** Also goes on looking for the chosen subcategories, because that ended with the failed request. */
  protected async retry(categoryId: string): Promise<void> {
    if (await this.getSubcategories(categoryId)) await this.expandChosen(this.choices.categories() ?? []);
  }

  /** Returns null if they could not be read. */
  private async getSubcategories(categoryId: string): Promise<readonly WithId<Subcategory>[] | null> {
    const loaded = this.subcategories()[categoryId];
    // An empty list is truthy and counts as loaded. Null, from a failed read, falls through and is
    // requested again.
    if (loaded) return loaded;
    // Replaces the null of an earlier failure, so that the category counts as loading during the
    // new request.
    this.subcategories.update(all => ({ ...all, [categoryId]: undefined }));
    const found = await this.service.getSubcategoriesInNewProduct(categoryId);
    const list = found ? this.choices.restrict(found, 'categories') : null;
    this.subcategories.update(all => ({ ...all, [categoryId]: list }));
    return list;
  }

  /**
   * Reveals the chosen subcategories. Their parents are unknown, so the chosen categories are tried first. Stops at a category
   * whose subcategories cannot be read, and shows it.
   */
  private async expandChosen(categories: readonly WithId<Category>[]): Promise<void> {
    const chosen = this.value();
    // Chosen ids that are not categories themselves: subcategories whose parent has to be found,
    // or ids that are not offered.
    const hidden = new Set(chosen.filter(id => !categories.some(category => category.id === id)));
    // Chosen parents come first, since true counts as 1 and the order is descending. The sort is
    // stable, so the rest keep their order.
    const parents = categories
      .filter(({ isSubcategories }) => isSubcategories)
      .toSorted((a, b) => Number(chosen.includes(b.id)) - Number(chosen.includes(a.id)));
    for (const parent of parents) {
      // Ends the requests as soon as all hidden ids are found. A product with top-level categories
      // only causes none.
      if (!hidden.size) return;
      const list = await this.getSubcategories(parent.id);
      // `delete` returns true only for an id that was in the set, so the filter collects the
      // matches and crosses them off in one pass.
      const found = list?.filter(({ id }) => hidden.delete(id));
      // `found` is undefined after a failed read, which also passes this test and opens the
      // category. Only a list without a match leaves it as it was.
      if (found?.length !== 0) this.expanded.update(all => ({ ...all, [parent.id]: true }));
      if (!list) return;
    }
  }
}
