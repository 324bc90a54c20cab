import { inject, Service } from '@angular/core';
import type { ChoiceWithSublist } from '#domain/filter/filter';
import type { WithId } from '#domain/cloud/values';
import type { Subcategory } from '#domain/category/category';
import type { FeatureSwitch } from '#domain/settings/feature-switch';
import { serviceBus } from '#app/bus/service-bus';
import { ShopList } from '../product/shop-list.ts';
import { FilterChoices } from './filter-choices.ts';
import { FilterRecords } from './filter-records.ts';
import { FilteredList } from './filtered-list.ts';

/** Sorts and narrows the shop's lists, and keeps the properties by which shoppers may choose. */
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

  /** Whether the shop uses filters; undefined: nobody has decided it yet. */
  readStatus(): Promise<FeatureSwitch | undefined> {
    return this.records.readStatus();
  }

  getCategoriesWithSubcategories(): Promise<ChoiceWithSublist[]> {
    return this.choices.getCategoriesWithSubcategories();
  }

  getSubcategories(categoryId: string): Promise<WithId<Subcategory>[]> {
    return this.choices.getSubcategories(categoryId);
  }

  getBrands(): Promise<ChoiceWithSublist[]> {
    return this.choices.getBrands();
  }
}
