import { inject, Service } from '@angular/core';
import { NavController } from '#app/platform/ionic';

/** Navigates to a vendor's storefront. */
@Service()
export class VendorNavigation {
  private readonly navigation = inject(NavController);

  /** Opens the vendor's page, or their product list if they have no page. */
  async open(vendor: { vendorId?: string; vendorName?: string }, hasPage = true): Promise<void> {
    const { vendorId, vendorName } = vendor;
    const path = hasPage ? 'vendor-info' : 'shop';
    await this.navigation.navigateForward(path, { state: { vendorName, vendorId } });
  }
}
