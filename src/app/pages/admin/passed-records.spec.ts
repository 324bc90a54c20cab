/*
 * Checks the edit pages that receive their record from a list through the navigation state. The
 * first group of tests passes an old record and expects the page to replace it with the stored
 * one, read from the path of its kind. The second edits one field and expects the message to hold
 * that field alone.
 */
import type { Type } from '@angular/core';
import type { Message } from '#app/components/admin/admin-actions';
import { Documents } from '#app/platform/cloud/documents';
import { openScreen } from '../testing/open-screen.ts';
import AddBrandPage from './admin-brands/add-brand/add-brand.page.ts';
import CreateServicePage from './admin-services/create-service/create-service.page.ts';
import AddSubcategoriesPage from './add-subcategories/add-subcategories.page.ts';
import AddFilterPage from './filters-settings/add-filter/add-filter.page.ts';
import AddRegionPage from './multi-regions/add-region/add-region.page.ts';
import OfferCreatePage from './offer-create/offer-create.page.ts';
import AddVendorPage from './vendors-settings/add-vendor/add-vendor.page.ts';

/**
 * One record serves all the pages. Its id 'a' ends each expected path, and the name 'Before' tells
 * it apart from the stored version, 'After'.
 */
const passed = {
  ...{ id: 'a', name: 'Before', active: true, phone: '1', email: '', details: '' },
  ...{ pincodes: [682001], values: ['x'] },
};

/** Browsers keep the record that the list has passed, also when the page is reloaded after a save. */
it.each<[string, Type<unknown>, state: object, path: string]>([
  ['vendor', AddVendorPage, { vendorData: passed }, 'features/multiVendor/vendors/a'],
  ['region', AddRegionPage, { regionData: passed }, 'features/multiRegion/regions/a'],
  ['filter', AddFilterPage, { filterData: passed }, 'features/filters/list/a'],
  ['offer', OfferCreatePage, { offerData: passed }, 'offers/a'],
  ['brand', AddBrandPage, { brandData: passed }, 'brands/a'],
  ['service', CreateServicePage, { serviceData: passed }, 'services/a'],
  [
    'subcategory',
    AddSubcategoriesPage,
    { categoryId: 'c', subcategoryData: passed },
    'categories/c/subcategories/a',
  ],
])('shows the current version of a %s', async (_, page, state, path) => {
  // Answers at the expected path alone. A page that reads from anywhere else gets undefined, never
  // shows 'After' and fails the test.
  const read = async (requested: string) => (requested === path ? { ...passed, name: 'After' } : undefined);
  const screen = await openScreen(page, {
    state,
    providers: [{ provide: Documents, useValue: { read } }],
  });
  // The read finishes at some point after the page has opened, so the check repeats until it
  // passes or times out.
  await vi.waitFor(() => {
    // Collects the values of all inputs, because the name field need not be in the same place on
    // each page.
    const names = [...screen.page.querySelectorAll('input')].map(({ value }) => value);
    expect(names).toContain('After');
  });
});

it.each<[Type<unknown>, state: object, Message]>([
  [AddVendorPage, { vendorData: passed }, ['vendor:saveVendor', expect.anything(), { name: 'Edited' }]],
  [AddRegionPage, { regionData: passed }, ['multi-region:saveRegion', expect.anything(), { name: 'Edited' }]],
])('writes only what was edited', async (page, state, request) => {
  const screen = await openScreen(page, { state });
  await screen.type('input[type=text]', 'Edited');
  await screen.press('.save');
  // The last argument is compared as a whole: a record that also held the phone or the id would
  // fail. The middle one may be anything but null or undefined.
  expect(screen.published).toHaveBeenLastCalledWith(...request);
});
