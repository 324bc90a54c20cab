import { inject, Service } from '@angular/core';
import { activePriceSlabs } from '#domain/pricing/slab';
import type { Product } from '#domain/product/product';
import { findOrderType } from '#domain/settings/shop-offer';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';

/** Decides whether prices are shown. A shop can restrict them to approved users, or hide them for quotations. */
@Service()
export class PriceDisplay {
  private readonly config = inject(ConfigService);
  private readonly store = inject(LocalStore);

  async showPrices(): Promise<boolean> {
    if (!this.config.environment.priceReqFeature) return true;
    const [uid, role, isAllowed] = await Promise.all([
      this.store.get('uid'),
      this.store.get('userRole'),
      this.store.get('showPrices'),
    ]);
    return !!uid && (role === 'admin' || isAllowed === true);
  }

  showPriceBasedOnType(product: Pick<Product, 'productType'>): boolean {
    return findOrderType(product, this.config.environment) !== 'quotation';
  }

  isPriceSlabsAvailable({ isPriceList, priceSlabs }: Pick<Product, 'isPriceList' | 'priceSlabs'>): boolean {
    const packs = isPriceList ? Object.keys(priceSlabs?.variantSlabs ?? {}) : [''];
    return packs.some(pack => activePriceSlabs({ isPriceList, priceSlabs }, pack).length > 0);
  }
}
