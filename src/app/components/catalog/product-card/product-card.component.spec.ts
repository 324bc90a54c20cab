import { TestBed } from '@angular/core/testing';
import type { Product } from '#domain/product/product';
import { packWith, productWith } from '#testing/product';
import { openScreen, type ScreenOptions } from '#app/pages/testing/open-screen';
import { Documents } from '#app/platform/cloud/documents';
import { showLabelParameters } from '#app/platform/labels/testing/show-label-parameters';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { CartService } from '#app/services/cart/cart.service';
import { singleVendorSettings } from '#app/services/vendor/vendor-settings';
import { VendorService } from '#app/services/vendor/vendor.service';
import { FeatureProductsComponent } from '../feature-products/feature-products.component.ts';
import { ProductGridComponent } from '../product-grid/product-grid.component.ts';

showLabelParameters();

const shopper = { uid: 'u1', userRole: 'user' } as const;
const open = vi.fn<(path: string, options: object) => Promise<void>>();
const documents = {
  newId: () => 'line',
  list: async (): Promise<object[]> => [],
  set: vi.fn<(path: string, fields: object) => Promise<void>>(),
  update: vi.fn<(path: string, fields: object) => Promise<void>>(),
  delete: vi.fn<(path: string) => Promise<void>>(),
};

beforeEach(() => vi.clearAllMocks());

async function render(
  fields: Partial<Product>,
  options: ScreenOptions & { kind?: 'grid' | 'slide'; gridType?: string; inCart?: object } = {},
) {
  const { kind = 'grid', gridType = 'shop', inCart, ...rest } = options;
  const products = [{ id: 'tea', data: productWith(fields) }];
  const lines = inCart ? [{ id: 'line', productId: 'tea', ...inCart }] : [];
  const screen = await openScreen(kind === 'grid' ? ProductGridComponent : FeatureProductsComponent, {
    stored: shopper,
    ...rest,
    inputs: kind === 'grid' ? { products, gridType } : { products },
    providers: [
      { provide: ModalPages, useValue: { open } },
      {
        provide: Documents,
        useValue: {
          ...documents,
          list: async () => lines,
          watch: (_: string, __: object, onUpdate: (found: object[]) => void) => {
            onUpdate(lines);
            return { stop: () => {} };
          },
        },
      },
    ],
  });
  await vi.waitFor(() => expect(TestBed.inject(CartService).products()).toHaveLength(inCart ? 1 : 0));
  await screen.settled();
  const text = () => screen.find('app-product-card').textContent.replaceAll(/\s+/g, ' ').trim();
  return { ...screen, text };
}

const soldOut = { stopWhenNoQty: true, productQty: '0' };
const packs = (...stock: string[]) => ({
  isPriceList: true,
  stopWhenNoQty: true,
  priceList: stock.map((totalQuantity, i) =>
    packWith({ weight: `pack ${i + 1}`, price: 50 + i, totalQuantity }),
  ),
});
const unpriced: Partial<Product> = { prodPrice: null, discountedPrice: null };
/** A pack as imported without a price, followed by others. */
const unpricedPacks = (...prices: number[]) => ({
  isPriceList: true,
  priceList: [
    packWith({ weight: 'pack 1', ...({ price: null, discountedPrice: null } as object) }),
    ...prices.map(price => packWith({ weight: 'pack 2', price })),
  ],
});

it.each<[string, Partial<Product>, shown: RegExp, hidden?: RegExp]>([
  ['the price', {}, /TeaFirst flush \$100.00 SHOP_CATEGORIES.add_to_cart$/, /off/],
  ['the discount', { prodPrice: 60, discountedPrice: 50 }, /^CO_PRODUCT_GRID.off 17.*\$50.00 \$60.00/],
  [
    'a small reduction without a percentage',
    { prodPrice: 1000, discountedPrice: 996 },
    /\$996.00 \$1,000.00/,
    /%/,
  ],
  ['that it is sold out', soldOut, /out_of_stock.*notify_me$/, /add_to_cart/],
  ['no sold-out label when stock is not enforced', { productQty: '0' }, /add_to_cart$/, /out_of_stock/],
  ['no stock for an appointment', { ...soldOut, productType: 'appointment' }, /book_now$/, /out_of_stock/],
  ['a low-stock label', { productQty: '3' }, /qty_left_msg/],
  ['no low-stock label when there is enough stock', { productQty: '6' }, /Tea/, /qty_left_msg/],
  ['that the vendor is inactive', { ...soldOut, inactiveByVendor: true }, /not_available/, /out_of_stock/],
  ['that the shop has hidden it since', { status: false }, /not_available/],
  ['the first pack', packs('', ''), /pack 1 \$50.00.*add_to_cart$/],
  ['the first pack that has a price', unpricedPacks(50), /pack 2 \$50.00.*add_to_cart$/],
  ['that no pack has a price', unpricedPacks(), /not_available/, /\$/],
  [
    'that a product without a price is no longer sold by quotation',
    { productType: 'quotation', ...unpriced },
    /not_available/,
    /\$/,
  ],
  [
    'an appointment whose price is agreed later',
    { productType: 'appointment', ...unpriced },
    /book_now$/,
    /\$/,
  ],
  ['that all packs are sold out', packs('0', '0'), /out_of_stock.*notify_me$/],
  ['the add button while any pack is in stock', packs('0', '2'), /add_to_cart$/, /out_of_stock|notify_me/],
  [
    'the price per piece of a multi-piece pack',
    {
      isPriceList: true,
      variantType: 'pieces',
      priceList: [packWith({ weight: '6', name: 'Half a dozen', price: 10, discountedPrice: 8 })],
    },
    /off 20 .*Half a dozen \$8.00 \/ SHARED.pc \$10.00/,
  ],
  [
    'a View button for a product with price slabs',
    { priceSlabs: { active: true, singleSlabs: [{ qty: [1, 5], price: 9, mrp: 10 }] } },
    /SHARED.view$/,
    /add_to_cart/,
  ],
  [
    'two color options and the number of remaining ones',
    { options: Array.from({ length: 5 }, (_, i) => ({ optionId: `${i}`, coverPic: 'red.png' })) },
    /colors: \+3/,
  ],
])('shows %s', async (_, fields, shown, hidden) => {
  const { text } = await render(fields);
  expect(text()).toMatch(shown);
  if (hidden) expect(text()).not.toMatch(hidden);
});

it.each([
  ['prices are shown on request only', { priceReqFeature: true }, {}],
  ['the product is sold by quotation', { RFQFeature: true }, { productType: 'quotation' }],
] as const)('hides the price and the add button when %s', async (_, environment, fields) => {
  const { text } = await render(fields, { environment });
  expect(text()).toBe('TeaFirst flush');
});

// Comes before the tests that add a product, after which second taps are ignored for a moment.
it('does not add a product again that a double tap on "−" has removed', async () => {
  const { find, press, settled, text } = await render({}, { inCart: { quantity: 1 } });
  await press('app-quantity-stepper button');
  find('.action').dispatchEvent(new MouseEvent('click', { detail: 2, bubbles: true }));
  await settled();
  expect(text()).toMatch(/add_to_cart$/);
  expect(documents.set).not.toHaveBeenCalled();
});

it('adds a product only once on repeated taps', async () => {
  const { find, press, text } = await render({ maxQty: 2 });
  const add = find('.action');
  add.click();
  add.click();
  await press('.action');
  find('.more').dispatchEvent(new MouseEvent('click', { detail: 2, bubbles: true }));
  expect(text()).toMatch(/− 1 \+$/);
  expect(documents.set).toHaveBeenCalledExactlyOnceWith(
    expect.stringMatching(/^users\/u1\/cart\/.+/),
    expect.objectContaining({ productId: 'tea', quantity: 1, price: 100 }),
  );
});

it('limits the quantity to the purchasable maximum and removes the item at zero', async () => {
  const { press, text, notified } = await render({ maxQty: 9, productQty: '2' }, { inCart: { quantity: 1 } });
  await press('.more');
  await press('.more');
  expect(text()).toMatch(/− 2 \+$/);
  expect(notified).toHaveBeenCalledExactlyOnceWith('max_quantity_reach_msg');
  await press('app-quantity-stepper button');
  await press('app-quantity-stepper button');
  expect(text()).toMatch(/add_to_cart$/);
  expect(documents.delete.mock.calls.map(([path]) => path)).toEqual(['users/u1/cart/line']);
});

it('shows the pack that is in the cart, because the stepper changes that pack', async () => {
  const { text } = await render(packs('', '1'), { inCart: { quantity: 4, pack: { weight: 'pack 2' } } });
  expect(text()).toMatch(/pack 2 \$51.00.*− 4 \+$/);
});

it.each([
  ['the pack name', packs('', ''), '.pack'],
  ['the add button when the first pack is sold out', packs('0', ''), '.action'],
])('opens the pack list from %s', async (_, fields, button) => {
  const { press } = await render(fields);
  await press(button);
  expect(open).toHaveBeenCalledWith('pricelist-modal', expect.anything());
  expect(documents.set).not.toHaveBeenCalled();
});

const option: Partial<Product> = { ptype: 'child', parentId: 'parent' };
const appointment: Partial<Product> = { productType: 'appointment' };
it.each([
  ['wishlist', 'in a product list', 'shop', option, ['wishlist:heartClicked', 'parent', 'not_in_list']],
  ['delete', 'on the wishlist', 'wishlist', option, ['wishlist:deleteProduct', 'tea']],
  ['delete', 'for a wishlisted appointment', 'wishlist', appointment, ['wishlist:deleteProduct', 'tea']],
])('has a %s button %s', async (_, __, gridType, fields, request) => {
  const { press, published } = await render(fields, { gridType });
  await press('.corner');
  expect(published).toHaveBeenCalledWith(...request);
});

it('keeps a product on the wishlist whose heart was empty only because the list had not loaded', async () => {
  // The server's answer lists the product in the cart and on the wishlist.
  const { press, published, settled } = await render({}, { gridType: 'shop', inCart: { quantity: 1 } });
  await press('.corner');
  await settled();
  expect(published).not.toHaveBeenCalledWith('wishlist:heartClicked', 'tea', expect.anything());
});

it('opens the parent product when an option is tapped', async () => {
  const { press, navigateForward } = await render({ ptype: 'child', parentId: 'parent' });
  await press('.name');
  expect(navigateForward).toHaveBeenCalledWith('product-details', {
    state: expect.objectContaining({ productId: 'parent' }),
  });
});

it('shows the vendor name only when the setting is on', async () => {
  const { text, settled } = await render({ vendorName: 'Spice House' });
  expect(text()).not.toContain('Spice House');
  TestBed.inject(VendorService).vendorSettings.set({ ...singleVendorSettings, showVendorInfo: true });
  await settled();
  expect(text()).toContain('SHARED.by: Spice House');
});

it('opens the pack list from a carousel slide, even when a pack is already in the cart', async () => {
  const fields = { ...packs('', ''), priceList: [packWith({ price: 60, discountedPrice: 50 })] };
  const { press, text } = await render(fields, {
    kind: 'slide',
    inCart: { quantity: 1, pack: { weight: '500 g' } },
  });
  expect(text()).toMatch(/add_to_cart$/);
  await press('.action');
  expect(open).toHaveBeenCalledWith('pricelist-modal', expect.anything());
});
