/*
 * Tests the product editor through its rendered page and the messages on the bus. Most cases call
 * `open`, which starts the page and plays the server's part by emitting the settings and the
 * product; they then press, type and read the published `product:editProduct` records. Cases that
 * add a product, or need a setting to be unanswered, call `openScreen` directly. Services are
 * replaced through `providers` where a case depends on their results.
 */
import { packWith, productWith } from '#testing/product';
import { ApiError } from '#domain/cloud/api-error';
import { fieldOp } from '#domain/cloud/values';
import type { Product } from '#domain/product/product';
import { withDefaults } from '#domain/settings/read-settings';
import { openScreen, type ScreenOptions } from '#app/pages/testing/open-screen';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { VendorService } from '#app/services/vendor/vendor.service';
import { Categories } from '#app/services/product/categories';
import NewProductPage from './new-product.page.ts';

/**
 * The base records. Each case overrides just the fields that it is about.
 */
const tea = productWith({ categories: ['drinks'] });
const entry = packWith();

/**
 * Opens the page for editing the product 'tea'. `options` is spread last, so a case can replace
 * the state or the stored user as a whole. An undefined `product` is published as it is and stands
 * for a product that does not exist.
 */
async function open(product: Partial<Product> | undefined, options: ScreenOptions = {}) {
  const screen = await openScreen(NewProductPage, {
    state: { productId: 'tea' },
    stored: { userRole: 'admin' },
    ...options,
  });
  await screen.emit('filters:publishActiveStatus', { active: false });
  await screen.emit('vendor:publishActiveStatus', withDefaults('features/multiVendor'));
  await screen.emit('product:publishgetProductWithId', product && { ...tea, ...product }, 'tea');
  return {
    ...screen,
    // A function rather than a list, because it has to read the calls made up to the moment when a
    // test asks. It returns the record of each edit, so an empty array proves that nothing was
    // sent.
    saved: () =>
      screen.published.mock.calls
        .filter(([topic]) => topic === 'product:editProduct')
        .map(([, record]) => record),
  };
}

// Each row spoils the base product and names a part of the expected message, which is compared
// with `toContain`. The first row has two faults and expects the message about the name, so that
// one has to come first.
it.each<[string, Partial<Product>, message: string]>([
  ['a blank name and price', { prodName: ' ', prodPrice: null }, 'please_enter_product_name'],
  ['a name that the server rejects as too long', { prodName: 'x'.repeat(1001) }, 'ADMIN_KIT.max_length'],
  ['a price of 0', { prodPrice: 0, discountedPrice: 0 }, 'please_enter_product_price'],
  ['a discounted price above the price', { discountedPrice: 101 }, 'ADMIN_KIT.max'],
  ['a maximum quantity below the minimum', { minQty: 5, maxQty: 3 }, 'ADMIN_KIT.min'],
  ['an empty price list', { isPriceList: true }, 'please_enter_all_variants_data_of_product'],
  [
    'an entry without a value',
    { isPriceList: true, priceList: [{ ...entry, weight: '' }], categories: [] },
    'please_enter_all_variants',
  ],
  ['an entry that costs nothing', { isPriceList: true, priceList: [{ ...entry, price: 0 }] }, 'all_variants'],
  ['two entries with the same value', { isPriceList: true, priceList: [entry, entry] }, 'already_exists'],
  ['no description', { prodDesc: '' }, 'please_enter_product_description'],
  ['no category or brand', { categories: [] }, 'please_select_any_category_or_brand'],
  ['a tax above 100 percent', { gst: 100.5 }, 'NEW_PRODUCT.value_must_be_less_than_100'],
])('refuses to save %s', async (_, product, message) => {
  const screen = await open(product);
  await screen.press('.save');
  expect(screen.find('app-save-bar p').textContent).toContain(message);
  expect(screen.saved()).toEqual([]);
});

it('says at the keywords that there are too many of them', async () => {
  // The product is loaded with 100 keywords, and the typed one is the 101st.
  const screen = await open({ searchKeywords: Array.from({ length: 100 }, (_, index) => `${index}`) });
  await screen.type('app-tags-field input', 'one more');
  await screen.press('.save');
  expect(screen.find('app-tags-field').textContent).toContain('ADMIN_KIT.max_entries');
  expect(screen.saved()).toEqual([]);
});

it('leaves a product on sale without stock if it was imported without this setting', async () => {
  const screen = await open({ productQty: '0' });
  // Skips the first toggle; the second is the one for stopping the sale without stock.
  const [, stopWhenNoQty] = screen.page.querySelectorAll('ion-toggle');
  expect(stopWhenNoQty!.checked).toBe(false);
  await screen.type('app-text-field input', 'Green tea');
  await screen.press('.save');
  // Passes if the field is false and also if it is absent. What must not happen is that a save of
  // another field switches it on.
  expect(screen.saved()).toEqual([expect.not.objectContaining({ stopWhenNoQty: true })]);
});

// Removing the first image also takes away the cover, because `coverPic` is that image. The save
// is refused until the marker of the remaining image is pressed.
it('asks for a new cover after the cover was removed', async () => {
  const images = [{ url: '/1.jpg' }, { url: '/2.jpg' }];
  const screen = await open({ images, coverPic: images[0] });
  await screen.press('app-gallery-field .remove');
  await screen.press('.save');
  expect(screen.find('app-save-bar p').textContent).toContain('please_make_any_one_image_as_cover_picture');

  // The executor runs as soon as the page sends the edit, which sets `reject`. Until it is called,
  // the save stays pending.
  let reject!: (error: Error) => void;
  screen.answer('product:editProduct', () => new Promise((_, fail) => (reject = fail)));
  await screen.press('app-gallery-field .marker');
  await screen.press('.save');
  // The second press comes while the first save is pending. `toMatchObject` compares the length of
  // the array too, so a second record would fail the test.
  await screen.press('.save');
  expect(screen.saved()).toMatchObject([{ images: [images[1]], coverPic: images[1] }]);
  reject(new ApiError('unavailable'));
  await screen.settled();
  expect(screen.find('app-save-bar p').textContent).toContain('product_not_edited_successfully');
});

it('says why a product cannot be saved for a vendor who was deleted meanwhile', async () => {
  const screen = await open({});
  // A conflict from the server has to lead to the message about the vendor, not to the general one
  // for a failed edit.
  screen.answer('product:editProduct', () => Promise.reject(new ApiError('conflict')));
  await screen.type('app-text-field input', 'Green tea');
  await screen.press('.save');
  expect(screen.find('app-save-bar p').textContent).toContain('vendor_deleted');
});

it('fills a price list from a template and copies the first price on the third caption tap', async () => {
  // Stands in for the template picker and returns two values, which replace the single entry of
  // the product.
  const modals = { open: async () => ({ type: 'size', values: ['M', 'L'] }) };
  const screen = await open(
    { isPriceList: true, priceList: [entry] },
    { providers: [{ provide: ModalPages, useValue: modals }] },
  );
  // Reads all inputs of the price list in page order, four for each entry. In the expected result,
  // the third input of both entries holds 20, although it was typed once.
  const inputs = () =>
    [...screen.page.querySelectorAll<HTMLInputElement>('app-price-entry-fields input')].map(
      ({ value }) => value,
    );
  await screen.press('.type ion-button');
  await screen.type('.tappable input', '20');
  for (let tap = 0; tap < 3; tap++) await screen.press('.tappable label');
  expect(inputs()).toEqual(['M', '', '20', '', 'L', '', '20', '']);
});

it('keeps the values of all filters that have the same name', async () => {
  // Builds one filter with a single value. All three are named 'size', so their checked values
  // have to be merged: 'm' and 'xl' are kept, and the unchecked '42' is dropped.
  const size = (value: string, isChecked: boolean) => ({
    name: 'size',
    active: true,
    values: [{ value, isChecked }],
  });
  const modals = {
    open: async () => ({ addedFilters: [size('m', true), size('42', false), size('xl', true)] }),
  };
  const screen = await open({}, { providers: [{ provide: ModalPages, useValue: modals }] });
  await screen.emit('filters:publishActiveStatus', { active: true });
  await screen.press('app-product-details-form .choice');
  await screen.press('.save');
  expect(screen.saved()).toMatchObject([{ filters: { size: ['m', 'xl'] } }]);
});

it('does not take brands that could not be read for a shop without brands', async () => {
  const screen = await open({});
  const tab = screen.page.querySelectorAll('app-tab')[2]!;
  // A failure makes `brands` null, which the tab shows as a retry. The later answer that there are
  // none makes it an empty list, and the brands disappear.
  await screen.emit('requestFailed', 'brands:getAllBrandsForAdmin');
  expect(tab.textContent).toContain('SHARED.retry');
  await screen.emit('brands:noBrandAvailableForAdmin');
  expect(tab.textContent).not.toContain('NEW_PRODUCT.brands');
});

it('offers the filters if it could not be read whether the shop uses them', async () => {
  // Does not use `open`, which would emit an inactive filter status first. The failure handler
  // keeps a known status and assumes true only if there is none.
  const screen = await openScreen(NewProductPage, { stored: { userRole: 'admin' } });
  await screen.emit('requestFailed', 'filters:getActiveStatus');
  expect(screen.find('app-product-details-form').textContent).toContain('NEW_PRODUCT.add_filters');
});

it.each<
  [
    string,
    role: 'manager' | 'vendor',
    permission: string,
    Partial<Product>,
    buttons: number,
    isLocked: boolean,
  ]
>([
  ['a product manager', 'manager', 'admin-products', {}, 2, false],
  ['a dashboard manager', 'manager', 'dashboard', {}, 1, false],
  ['an order manager', 'manager', 'admin-orders', {}, 0, true],
  ['a vendor with an assigned product', 'vendor', '', { vendorId: 'vera' }, 2, false],
  ['a vendor with an unapproved product', 'vendor', '', { vendorId: 'vera', approved: false }, 2, true],
  ["a vendor with another's product", 'vendor', '', { vendorId: 'ravi' }, 0, true],
])('offers %s only what the server allows', async (_, userRole, permission, product, buttons, isLocked) => {
  // Grants a single permission and answers like the real check as it is called here: one match
  // among the names asked for is enough.
  const managers = { hasPermission: async (...anyOf: string[]) => anyOf.includes(permission) };
  const { page, find } = await open(product, {
    stored: { userRole, uid: 'vera' },
    providers: [{ provide: ManagerAccess, useValue: managers }],
  });
  // Counts the buttons in the save bar and takes the first toggle as a sample for whether the form
  // is locked. The two differ for the unapproved product, which has both buttons but locked
  // fields.
  expect(page.querySelectorAll('app-save-bar ion-button')).toHaveLength(buttons);
  expect(find<HTMLIonToggleElement>('ion-toggle').disabled).toBe(isLocked);
});

it('offers a vendor only the categories of their record', async () => {
  // The vendor's record lists 'drinks' only. Both categories are emitted, and `restrict` has to
  // drop 'toys' before the tree is drawn.
  const vendors = { getVendorData: async () => ({ categories: ['drinks'] }) };
  const screen = await open(
    { vendorId: 'vera' },
    {
      stored: { userRole: 'vendor', uid: 'vera' },
      providers: [{ provide: VendorService, useValue: vendors }],
    },
  );
  const categories = ['drinks', 'toys'].map(id => ({ id, name: id }));
  await screen.emit('product:publishAllCategoriesForAdmin', categories as never);
  expect(screen.find('.tree').textContent.trim()).toBe('drinks');
});

it('keeps the subcategory of a product if it could not be read, and reads it again', async () => {
  // The first read gives undefined, which the field stores as null and shows as a failure. Later
  // reads find 'green'.
  const getSubcategoriesInNewProduct = vi
    .fn()
    .mockResolvedValueOnce(undefined)
    .mockResolvedValue([{ id: 'green', name: 'Green tea' }]);
  const screen = await open(
    { categories: ['drinks', 'green'] },
    { providers: [{ provide: Categories, useValue: { getSubcategoriesInNewProduct } }] },
  );
  const offered = [
    { id: 'drinks', name: 'Drinks', isSubcategories: true },
    { id: 'toys', name: 'Toys' },
  ];
  await screen.emit('product:publishAllCategoriesForAdmin', offered as never);
  await screen.press('.tree > .row:last-child input');
  await screen.press('.save');
  // The edit adds 'toys' as a row and leaves the other ids alone, so 'green' survives although its
  // record was never loaded at this point.
  expect(screen.saved()).toMatchObject([{ categories: fieldOp.editRows([], [[null, 'toys']]) }]);
  await screen.press('.tree app-loading-state ion-button');
  expect(screen.find('.tree .nested').textContent).toContain('Green tea');
});

// The note appears if all chosen ids are categories with subcategories. 'tea' is not among the
// offered categories and 'toys' has no subcategories, so either one hides it, as does an empty
// choice.
it.each([
  [['drinks'], true],
  [['drinks', 'tea'], false],
  [['drinks', 'toys'], false],
  [[], false],
])('in the categories %j, a product needs a subcategory: %s', async (categories, isNoteShown) => {
  const screen = await open({ categories });
  const offered = [
    { id: 'drinks', name: 'Drinks', isSubcategories: true },
    { id: 'toys', name: 'Toys' },
  ];
  await screen.emit('product:publishAllCategoriesForAdmin', offered as never);
  expect(screen.page.textContent.includes('NEW_PRODUCT.choose_subcategory')).toBe(isNoteShown);
});

it('adds no product while nobody could choose its vendor', async () => {
  const screen = await openScreen(NewProductPage, {
    stored: { userRole: 'admin' },
    environment: { multiVendor: true },
  });
  const added = () =>
    screen.published.mock.calls
      .filter(([topic]) => topic === 'product:addProduct')
      .map(([, record]) => record);
  await screen.emit('filters:publishActiveStatus', { active: false });
  await screen.emit('product:publishAllCategoriesForAdmin', [{ id: 'toys', name: 'Toys' }] as never);
  // Fills in the name, price, description and category, so that the vendor is the one thing that
  // can hold up the save.
  await screen.type('app-text-field input', 'Kite');
  await screen.type('app-product-prices app-number-field input', '100');
  screen.find('app-rich-text-field .area').innerHTML = '<p>Flies</p>';
  await screen.type('app-rich-text-field .area', '');
  await screen.press('.tree .row input');

  // Rejects the first read of the vendors; later calls resolve, and the answer below then
  // publishes one vendor.
  const readVendors = vi.fn().mockRejectedValueOnce(new ApiError('unavailable'));
  screen.answer('vendor:getAllActiveVendors', async () => {
    await readVendors();
    void screen.emit('vendor:publishAllActiveVendors', [{ id: 'vera', name: 'Vera' }] as never);
  });
  screen.answer('vendor:getActiveStatus', () => {
    void screen.emit('vendor:publishActiveStatus', { active: true });
  });
  await screen.settled();
  // `vendors` is null after the failed read, so this save reads them again. One vendor is found,
  // but nobody could choose it yet, and 1 is not 0, so nothing is added. The next save finds the
  // list already there.
  await screen.press('.save');
  expect(screen.find('app-save-bar p').textContent).toContain('select_vendor');
  expect(added()).toEqual([]);
  const select = screen.find<HTMLSelectElement>('app-product-details-form select');
  select.value = 'vera';
  // Setting `value` in code fires no event, so the change has to be dispatched by hand.
  select.dispatchEvent(new Event('change'));
  await screen.press('.save');
  expect(added()).toMatchObject([{ vendorId: 'vera' }]);
});

it('lets staff take a hidden product from a vendor who was deleted', async () => {
  const screen = await open({ vendorId: 'vera', vendorName: '', vendorDisabled: true });
  const select = screen.find<HTMLSelectElement>('app-product-details-form select');
  // No list of vendors is emitted here, and the select must still hold the stored vendor.
  // Otherwise there would be nothing to take the product from.
  expect(select.value).toBe('vera');
  select.value = '';
  select.dispatchEvent(new Event('change'));
  await screen.press('.save');
  expect(screen.saved()).toMatchObject([{ vendorId: '' }]);
});

it('says so when the product does not exist', async () => {
  // The product is published as undefined, so the page shows the message and leaves out the save
  // bar.
  const screen = await open(undefined);
  expect(screen.page.textContent).toContain('NEW_PRODUCT.not_found');
  expect(screen.find('app-save-bar')).toBeNull();
});
