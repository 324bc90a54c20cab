import { Component, input, linkedSignal } from '@angular/core';
import type { CheckedFilter } from '#domain/filter/filter';
import type { Product } from '#domain/product/product';
import { ADMIN_KIT, ResourceList } from '#app/components/admin/index';
import { modalCloser } from '#app/platform/navigation/modal-closer';

export interface SelectFiltersResult {
  /** Every active filter of the shop. `active` says whether it applies to the product. */
  addedFilters: CheckedFilter[];
}

/** A modal that picks the filters of a product, and its values for each. */
@Component({
  selector: 'app-select-filters',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page modal heading="SELECT_FILTERS.header_text" doneLabel="SHARED.save" (done)="save()">
      @if (adminFilters().length) {
        <app-checklist [groups]="adminFilters()" (groupsChange)="adminFilters.set([...$event])" />
      } @else {
        <app-resource-list
          [list]="filters"
          emptyText="SELECT_FILTERS.no_filters"
          emptyIcon="options-outline"
        />
      }
    </app-admin-page>
  `,
})
export default class SelectFiltersPage {
  /** The product's current filters. Names and values that the shop no longer offers are dropped. */
  readonly addedFilters = input<Product['filters']>({});

  private readonly close = modalCloser();
  protected readonly filters = new ResourceList({
    request: ['filters:getAllActiveFilters'],
    rows: 'filters:publishAllActiveFilters',
  });
  protected readonly adminFilters = linkedSignal(() => {
    const added = new Map(Object.entries(this.addedFilters() ?? {}));
    return this.filters.visible().map(filter => ({
      ...filter,
      active: added.has(filter.name),
      sublist: filter.values.map(name => ({ name, active: !!added.get(filter.name)?.includes(name) })),
    }));
  });

  protected save(): Promise<void> {
    const addedFilters = this.adminFilters().map(({ sublist, ...filter }) => ({
      ...filter,
      values: sublist.map(({ name, active }) => ({ value: name, isChecked: active })),
    }));
    return this.close({ addedFilters } satisfies SelectFiltersResult);
  }
}
