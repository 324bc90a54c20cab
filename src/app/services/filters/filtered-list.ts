import { inject, Service } from '@angular/core';
import type { AppliedFilters } from '#domain/filter/filter';
import { allOf, anyOf, equals, between, equalsText } from '#domain/search/filter-expression';
import { serviceBus } from '#app/bus/service-bus';
import { ShopList } from '../product/shop-list.ts';
import { SearchResults } from '../search-engine/search-results.ts';
import { regionConditions } from '../search-engine/availability-filter.ts';
import { ProductSearch } from '../search-engine/product-search.ts';
import { SharedProducts, type RegionFilter } from '../shared/shared-products.ts';

/** The start of the price slider, which stands for no lower limit: a product can cost less than 1. */
const LOWEST_PRICE = 1;

/** The product list with the selections of the filter sheet applied. */
@Service()
export class FilteredList {
  private readonly bus = serviceBus('filters-service');
  private readonly products = inject(SharedProducts);
  private readonly search = inject(ProductSearch);
  private readonly shopList = inject(ShopList);
  /** By applied selection, so that paging continues when the user navigates back to a filtered list. */
  private readonly lists = new WeakMap<AppliedFilters, { filter: Promise<string>; results: SearchResults }>();

  initializeSubscriptions(): void {
    this.bus.on('filters:filterByAttributes', (...args) => this.filterByAttributes(...args));
  }

  private async filterByAttributes(
    applied: AppliedFilters,
    value: string,
    type: 'categories' | 'brands',
    page: number,
  ): Promise<void> {
    const isCurrent = this.shopList.startRequest(value);
    const list = (page > 0 && this.lists.get(applied)) || this.createList(applied, [type, value]);
    this.lists.set(applied, list);
    const filter = await list.filter;
    const { sorting } = applied;
    await list.results.add(page, this.search.find({ page, filter, sorting }), isCurrent);
  }

  private createList(applied: AppliedFilters, source: readonly ['categories' | 'brands', string]) {
    return {
      filter: this.products.checkRegionIdForApi().then(region => buildSearchFilter(applied, source, region)),
      results: new SearchResults({
        onResults: products => this.bus.publish('product:publishProducts', products),
        onEmpty: () => this.bus.publish('product:noProductAvailable'),
        onEnd: () => this.bus.publish('product:productsLimitReached'),
      }),
    };
  }
}

export function buildSearchFilter(
  { priceRange, discountRange, ratingRange, parentFilterObj, adminFilters }: AppliedFilters,
  [list, value]: readonly [type: 'categories' | 'brands', value: string],
  region: RegionFilter,
): string {
  const { type, ids } = parentFilterObj;
  const properties = new Map<string, string[]>();
  for (const { name, values } of adminFilters)
    for (const { value, isChecked } of values)
      if (isChecked)
        properties.set(name, [...(properties.get(name) ?? []), equalsText(`filters.${name}`, value)]);

  return allOf([
    equals('status', true),
    equalsText('ptype', 'parent'), // the unfiltered list has no rows for options either
    equalsText(list === 'categories' ? 'categoryId' : list, value),
    between('discountedPrice', [priceRange.lower > LOWEST_PRICE ? priceRange.lower : 0, priceRange.upper]),
    between('discount', discountRange),
    ...(ratingRange[0] > 0 ? [between('rating.avgRating', ratingRange)] : []),
    ...(ids.length ? [anyOf(ids.map(id => equalsText(type, id)))] : []),
    ...regionConditions(region),
    ...[...properties.values()].map(anyOf),
  ]);
}
