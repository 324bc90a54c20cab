import { inject, Service } from '@angular/core';
import { NavController } from '#app/platform/ionic';
import { Screens } from '#app/platform/navigation/screens';

/** The way to what a vendor sells. */
@Service()
export class VendorNavigation {
  private readonly navigation = inject(NavController);
  private readonly screens = inject(Screens);

  /** Vendors without a page of their own have at least a list of their products. */
  async open(vendor: { vendorId?: string; vendorName?: string }, hasPage = true): Promise<void> {
    const { vendorId, vendorName } = vendor;
    const path = hasPage && this.screens.has('vendor-info') ? 'vendor-info' : 'shop';
    await this.navigation.navigateForward(path, { state: { vendorName, vendorId } });
  }
}
