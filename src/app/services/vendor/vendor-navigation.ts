import { inject, Service } from '@angular/core';
import { NavController } from '#app/platform/ionic';
import { Screens } from '#app/platform/navigation/screens';

/** Navigates to a vendor's storefront. */
@Service()
export class VendorNavigation {
  private readonly navigation = inject(NavController);
  private readonly screens = inject(Screens);

  /** Opens the vendor's page, or their product list if they have no page. */
  async open(vendor: { vendorId?: string; vendorName?: string }, hasPage = true): Promise<void> {
    const { vendorId, vendorName } = vendor;
    const path = hasPage && this.screens.has('vendor-info') ? 'vendor-info' : 'shop';
    await this.navigation.navigateForward(path, { state: { vendorName, vendorId } });
  }
}
