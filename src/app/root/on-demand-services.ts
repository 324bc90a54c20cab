import type { Type } from '@angular/core';
import { QuoteRequests } from '#app/services/price-request/quote-requests';
import { CatalogBanners } from '#app/services/product/catalog-banners';
import { PrefixSearch } from '#app/services/search-engine/prefix-search';
import { OnDemandUserRequests } from '#app/services/user/on-demand-user-requests';
import type { BusService } from './services.ts';

/** Handle the requests in `on-demand.ts`. Once a screen sends one, move its handler to a service in `services.ts`. */
export const onDemandServices: readonly Type<BusService>[] = [
  CatalogBanners,
  OnDemandUserRequests,
  PrefixSearch,
  QuoteRequests,
];
