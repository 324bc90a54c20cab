import { inject, Service } from '@angular/core';
import type { AppliedFilters } from '#domain/filter/filter';
import { allOf, anyOf, is, isBetween, isText } from '#domain/search/filter-text';
import { serviceBus } from '#app/bus/service-bus';
import { ShopList } from '../product/shop-list.ts';
import { SearchResults } from '../search-engine/search-results.ts';
import { inRegion } from '../search-engine/availability-filter.ts';
import { ProductSearch } from '../search-engine/product-search.ts';
import { SharedProducts, type RegionFilter } from '../shared/shared-products.ts';

/** The shop's list as somebody has narrowed it in the filter sheet. */
@Service()
export class FilteredList {
  private readonly bus = serviceBus('filters-service');
  private readonly products = inject(SharedProducts);
  private readonly search = inject(ProductSearch);
  private readonly shopList = inject(ShopList);
  private filter: Promise<string> | undefined;

  private readonly found = new SearchResults({
    found: products => this.bus.publish('product:publishProducts', products),
    none: () => this.bus.publish('product:noProductAvailable'),
    noMore: () => this.bus.publish('product:productsLimitReached'),
  });

  initializeSubscriptions(): void {
    this.bus.on('filters:filterByAttributes', (...asked) => this.filterByAttributes(...asked));
  }

  private async filterByAttributes(
    applied: AppliedFilters,
    value: string,
    type: 'categories' | 'brands',
    page: number,
  ): Promise<void> {
    const isShown = this.shopList.begin();
    if (page === 0 || !this.filter) {
      this.found.reset();
      this.filter = this.products
        .checkRegionIdForApi()
        .then(region => filterText(applied, [type, value], region));
    }
    const filter = await this.filter;
    await this.found.add(page, this.search.find({ page, filter }), isShown);
  }
}

export function filterText(
  { priceRange, discountRange, ratingRange, parentFilterObj, adminFilters }: AppliedFilters,
  [list, value]: readonly [type: 'categories' | 'brands', value: string],
  region: RegionFilter,
): string {
  const { type, ids } = parentFilterObj;
  const properties = new Map<string, string[]>();
  for (const { name, values } of adminFilters)
    for (const { value, isChecked } of values)
      if (isChecked)
        properties.set(name, [...(properties.get(name) ?? []), isText(`filters.${name}`, value)]);

  return allOf([
    is('status', true),
    isText(list, value),
    isBetween('discountedPrice', [priceRange.lower, priceRange.upper]),
    isBetween('discount', discountRange),
    ...(ratingRange[0] > 0 ? [isBetween('rating.avgRating', ratingRange)] : []),
    ...(ids.length ? [anyOf(ids.map(id => isText(type, id)))] : []),
    ...inRegion(region),
    ...[...properties.values()].map(anyOf),
  ]);
}
