import { TitleCasePipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Filter } from '#domain/filter/filter';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { NavController } from '#app/platform/ionic';
import { serverValue } from '#app/platform/signals/server-value';

/** The product filters, each with its own switch, and the switch of the whole feature. */
@Component({
  selector: 'app-all-filters',
  imports: [ADMIN_KIT, TitleCasePipe],
  template: `
    <app-admin-page menu heading="ALL_FILTERS.header_text" addLabel="SHARED.add_new" (add)="editFilter()">
      @if (filters.visible().length) {
        <app-section>
          <app-instant-switch
            label="ALL_FILTERS.active"
            request="filters:getActiveStatus"
            [(checked)]="isFilterActive"
            [save]="isOn => actions.send('filters:toggleFiltersActive', isOn)"
          />
        </app-section>
      }
      <app-resource-list [list]="filters" emptyText="ALL_FILTERS.no_filters" emptyIcon="options-outline">
        @for (filter of filters.visible(); track filter.id) {
          <app-resource-row
            [name]="filter.name | titlecase"
            [detail]="filter.values.join(', ')"
            [actions]="[
              { label: 'SHARED.edit', run: () => editFilter(filter) },
              { label: 'SHARED.delete', run: () => deleteFilter(filter), destructive: true },
            ]"
            (open)="editFilter(filter)"
          >
            <app-instant-switch
              hideLabel
              [label]="{ text: filter.name }"
              [checked]="filter.active"
              [save]="isOn => actions.send('filters:toggleSingleFilterActive', isOn, filter.id)"
            />
          </app-resource-row>
        }
      </app-resource-list>
    </app-admin-page>
  `,
})
export default class AllFiltersPage {
  protected readonly actions = inject(AdminActions);
  private readonly bus = screenBus('all-filters-page');
  private readonly navigation = inject(NavController);

  protected readonly isFilterActive = serverValue<boolean>();
  protected readonly filters = new ResourceList({
    request: ['filters:getAllFilters'],
    rows: 'filters:publishAllFilters',
  });

  constructor() {
    this.bus.on('filters:publishActiveStatus', status => this.isFilterActive.set(!!status.active));
    // Requested with each list, so that both arrive together, also when a failed request is tried again.
    this.bus.on('filters:getAllFilters', () => this.bus.publish('filters:getActiveStatus'));
    this.bus.publish('filters:getActiveStatus');
  }

  protected editFilter(filterData?: WithId<Filter>): void {
    void this.navigation.navigateForward('add-filter', { state: { filterData } });
  }

  protected deleteFilter({ id }: WithId<Filter>): void {
    void this.actions.delete({
      run: () => this.actions.send('filters:deleteFilter', id),
      done: 'ALL_FILTERS.filter_deleted',
    });
  }
}
