import { Component, computed, inject } from '@angular/core';
import { maxLength, required, validate } from '@angular/forms/signals';
import { editLists } from '#domain/cloud/row-edits';
import { MAX_FILTER_VALUES, type Filter } from '#domain/filter/filter';
import { MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import { limitTexts } from '#app/components/admin/form/limit-texts';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { newId } from '#app/platform/cloud/new-id';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { LinksFieldComponent } from './links-field.component.ts';

/** Creates or edits one product filter. */
@Component({
  selector: 'app-add-filter',
  imports: [ADMIN_KIT, LinksFieldComponent],
  template: `
    @let form = editor.form;
    <app-admin-page
      [heading]="filterData ? 'ADD_FILTER.header_text_2' : 'ADD_FILTER.header_text_1'"
      backTo="all-filters"
    >
      <app-section>
        <app-switch-field label="ADD_FILTER.active" [formField]="form.active" />
        <app-text-field class="full" label="ADD_FILTER.name" [formField]="form.name" />
        <app-tags-field lowercase label="ADD_FILTER.values" [formField]="form.values" />
      </app-section>
      <app-section>
        <app-links-field
          type="categories"
          label="ADD_FILTER.link_categories"
          [hint]="isLinked() ? undefined : 'ADD_FILTER.not_linked'"
          [formField]="form.categories"
        />
        <app-links-field type="brands" label="ADD_FILTER.link_brands" [formField]="form.brands" />
      </app-section>
      <app-save-bar [editor]="editor" />
    </app-admin-page>
  `,
})
export default class AddFilterPage {
  private readonly actions = inject(AdminActions);
  protected readonly filterData = navigationState<'add-filter'>()?.filterData;
  private readonly id = this.filterData?.id ?? newId();

  protected readonly editor = new Editor<Required<Filter>>({
    defaults: { name: '', active: true, values: [], categories: [], brands: [] },
    rules: form => {
      required(form.name, { message: 'ADD_FILTER.add_filter_name_msg' });
      maxLength(form.name, MAX_TEXT_LENGTH);
      validate(form.values, ({ value }) =>
        value().length ? undefined : { kind: 'required', message: 'ADD_FILTER.add_filter_values_msg' },
      );
      limitTexts(form.values, MAX_FILTER_VALUES, MAX_TEXT_LENGTH);
    },
    save: (changes, value, loaded) => this.saveFilter(changes, value, loaded),
    savedText: 'ADD_FILTER.filter_saved_msg',
    returnTo: 'all-filters',
  });

  /** Customers are offered only the filters of the category or brand that they are looking at. */
  protected readonly isLinked = computed(() => {
    const { categories, brands } = this.editor.value();
    return categories.length + brands.length > 0;
  });

  constructor() {
    // Completing the record here keeps a save from writing empty lists.
    const toForm = (filter?: Filter) => ({ categories: [], brands: [], ...filter });
    this.editor.load(toForm(this.filterData));
    if (this.filterData) void this.editor.loadCurrent(`features/filters/list/${this.id}`, toForm);
  }

  private saveFilter(
    changes: Partial<Required<Filter>>,
    filter: Filter,
    loaded: Required<Filter>,
  ): Promise<boolean> {
    const name = filter.name.toLowerCase();
    const edited = {
      ...editLists(changes, loaded, 'values', 'categories', 'brands'),
      ...(changes.name && { name }),
    };
    return this.actions.send(
      'filters:saveFilter',
      { ...filter, name, id: this.id },
      this.filterData && edited,
    );
  }
}
