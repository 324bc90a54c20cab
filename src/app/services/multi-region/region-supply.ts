import { inject, Service } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import type { Address } from '#domain/user/address';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** Tells which products the region of an address does not have. */
@Service()
export class RegionSupply {
  private readonly config = inject(ConfigService);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);

  /** Returns product ids. If the request fails there are none, because the server checks every order itself. */
  async findNotInRegion(
    products: readonly CartItem[],
    address: Address | null | undefined,
  ): Promise<readonly string[]> {
    if (!this.config.environment.multiRegion || !products.length) return [];
    const missing = await this.errors.guard('region-supply:findNotInRegion', async () => {
      const region = await this.store.get('region');
      return this.functions.call('orders-findProductsNotInRegion', {
        products,
        ...(address && { address: { pincode: address.pincode, lat: address.lat, lng: address.lng } }),
        ...(region && { regionId: region.id }),
      });
    });
    return missing ?? [];
  }
}
