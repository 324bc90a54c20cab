import type { Update } from '#domain/cloud/document-types';
import type { WithId } from '#domain/cloud/values';
import type { AppliedFilters, Filter } from '#domain/filter/filter';
import type { ProductSorting } from '#domain/search/product-search';
import type { FeatureSwitch } from '#domain/settings/feature-switch';

/** Sorted and filtered lists are published on the response topics of "product:getProducts". */
export interface FiltersTopics {
  'filters:sortByAttribute': [id: string, type: 'categories' | 'brands', ...sorting: ProductSorting];
  'filters:sortLoadMoreProducts': [id: string, type: 'categories' | 'brands', ...sorting: ProductSorting];
  /** `value` is the id of a brand or category. Pages count from 0. */
  'filters:filterByAttributes': [
    applied: AppliedFilters,
    value: string,
    type: 'categories' | 'brands',
    page: number,
  ];

  /** A filter without an id is a new one. With `changes`, only those fields of the stored filter are written. */
  'filters:saveFilter': [
    filter: Filter & { id?: string },
    changes?: Update<`features/filters/list/${string}`>,
  ];
  'filters:filterSaved': [];
  'filters:toggleFiltersActive': [active: boolean];
  'filters:filtersActiveChanged': [];
  'filters:getActiveStatus': [];
  'filters:publishActiveStatus': [status: FeatureSwitch];
  'filters:getAllFilters': [];
  'filters:publishAllFilters': [filters: WithId<Filter>[]];
  'filters:toggleSingleFilterActive': [active: boolean, filterId: string];
  'filters:singleFilterActiveChanged': [];
  'filters:deleteFilter': [filterId: string];
  'filters:filterDeleted': [];
  'filters:getAllActiveFilters': [];
  'filters:publishAllActiveFilters': [filters: WithId<Filter>[]];
}
