import { inject, Service } from '@angular/core';
import type { FilterTargetWithSublist } from '#domain/filter/filter';
import type { WithId } from '#domain/cloud/values';
import type { Subcategory } from '#domain/category/category';
import type { FeatureSwitch } from '#domain/settings/feature-switch';
import { serviceBus } from '#app/bus/service-bus';
import { ShopList } from '../product/shop-list.ts';
import { FilterChoices } from './filter-choices.ts';
import { FilterRecords } from './filter-records.ts';
import { FilteredList } from './filtered-list.ts';

/** Sorts and filters product lists, and manages the filter definitions. */
@Service()
export class FiltersService {
  private readonly bus = serviceBus('filters-service');
  private readonly choices = inject(FilterChoices);
  private readonly filtered = inject(FilteredList);
  private readonly records = inject(FilterRecords);
  private readonly shopList = inject(ShopList);

  initializeSubscriptions(): void {
    this.bus.on('filters:sortByAttribute', (id, kind, field, direction) =>
      this.shopList.open({ id, kind, field, direction }, true),
    );
    this.bus.on('filters:sortLoadMoreProducts', (id, kind, field, direction) =>
      this.shopList.loadMore({ id, kind, field, direction }),
    );
    this.filtered.initializeSubscriptions();
    this.records.initializeSubscriptions();
  }

  /** Returns whether filters are enabled; undefined if the setting was never saved. */
  readStatus(): Promise<FeatureSwitch> {
    return this.records.readStatus();
  }

  getCategoriesWithSubcategories(): Promise<FilterTargetWithSublist[]> {
    return this.choices.getCategoriesWithSubcategories();
  }

  getSubcategories(categoryId: string): Promise<WithId<Subcategory>[]> {
    return this.choices.getSubcategories(categoryId);
  }

  getBrands(): Promise<FilterTargetWithSublist[]> {
    return this.choices.getBrands();
  }
}
