import { openScreen } from '#app/pages/testing/open-screen';
import { AvailableVendors } from '#app/services/vendor/available-vendors';
import { VendorService } from '#app/services/vendor/vendor.service';
import { singleVendorSettings } from '#app/services/vendor/vendor-settings';
import { WidgetVendorsComponent } from './widget-vendors.component.ts';

it('does not say that there are no vendors if they could not be read, and reads them again', async () => {
  const getVendors = vi.fn().mockRejectedValueOnce(new Error('failed')).mockResolvedValue([]);
  const vendorSettings = () => singleVendorSettings;
  const { find, page, press } = await openScreen(WidgetVendorsComponent, {
    inputs: { ids: ['vera'], title: 'Sellers' },
    providers: [
      { provide: AvailableVendors, useValue: { getVendors } },
      { provide: VendorService, useValue: { vendorSettings, userPlace: () => null } },
    ],
  });
  expect(find('app-empty-state').textContent).toContain('SHARED.some_issue_msg');
  await press('app-loading-state ion-button');
  expect(page.textContent).toContain('CO_WIDGET_VENDOR.no_vendors');
});
