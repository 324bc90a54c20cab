import { TestBed } from '@angular/core/testing';
import type { Product } from '#domain/product/product';
import { packWith, productWith } from '#testing/product';
import { openScreen, type ScreenOptions } from '#app/pages/testing/open-screen';
import { Documents } from '#app/platform/cloud/documents';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { CartService } from '#app/services/cart/cart.service';
import { singleVendorSettings } from '#app/services/vendor/vendor-settings';
import { VendorService } from '#app/services/vendor/vendor.service';
import { FeatureProductsComponent } from '../feature-products/feature-products.component.ts';
import { ProductGridComponent } from '../product-grid/product-grid.component.ts';

const shopper = { uid: 'u1', userRole: 'user' } as const;
const ask = vi.fn<(path: string, options: object) => Promise<void>>();
const documents = {
  newId: () => 'line',
  list: async (): Promise<object[]> => [],
  set: vi.fn<(path: string, fields: object) => Promise<void>>(),
  update: vi.fn<(path: string, fields: object) => Promise<void>>(),
  delete: vi.fn<(path: string) => Promise<void>>(),
};

beforeEach(() => vi.clearAllMocks());

async function show(
  fields: Partial<Product>,
  situation: ScreenOptions & { kind?: 'grid' | 'slide'; gridType?: string; inCart?: object } = {},
) {
  const { kind = 'grid', gridType = 'shop', inCart, ...rest } = situation;
  const products = [{ id: 'tea', data: productWith(fields) }];
  const screen = await openScreen(kind === 'grid' ? ProductGridComponent : FeatureProductsComponent, {
    stored: shopper,
    ...rest,
    inputs: kind === 'grid' ? { products, gridType } : { products },
    providers: [
      { provide: ModalPages, useValue: { ask } },
      {
        provide: Documents,
        useValue: {
          ...documents,
          list: async () => (inCart ? [{ id: 'line', productId: 'tea', ...inCart }] : []),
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

it.each<[string, Partial<Product>, shown: RegExp, hidden?: RegExp]>([
  ['its price', {}, /TeaFirst flush \$100.00 CO_PRODUCT_GRID.add_item$/, /off/],
  ['what it costs less', { prodPrice: 60, discountedPrice: 50 }, /^17% CO_PRODUCT_GRID.off.*\$50.00 \$60.00/],
  ['that it is sold out', soldOut, /out_of_stock.*notify_me$/, /add_item/],
  ['no end of a stock that does not end', { productQty: '0' }, /add_item$/, /out_of_stock/],
  ['how few are left', { productQty: '3' }, /qty_left_msg/],
  ['nothing of a stock that will do', { productQty: '6' }, /Tea/, /qty_left_msg/],
  ['that its seller is away', { ...soldOut, inactiveByVendor: true }, /not_available/, /out_of_stock/],
  ['the first pack', packs('', ''), /pack 1 \$50.00.*add_item$/],
  ['that all packs are gone', packs('0', '0'), /out_of_stock.*notify_me$/],
  ['that some packs are left', packs('0', '2'), /add_item$/, /out_of_stock|notify_me/],
  [
    'what one of many pieces costs',
    {
      isPriceList: true,
      variantType: 'pieces',
      priceList: [packWith({ weight: '6', name: 'Half a dozen', price: 10, discountedPrice: 8 })],
    },
    /20%.*Half a dozen \$8.00 \/ SHARED.pc \$10.00/,
  ],
  [
    'a way to prices for many',
    { priceSlabs: { active: true, singleSlabs: [{ qty: [1, 5], price: 9, mrp: 10 }] } },
    /SHARED.view$/,
    /add_item/,
  ],
  [
    'two other colours, and how many more there are',
    { options: Array.from({ length: 5 }, (_, i) => ({ optionId: `${i}`, coverPic: 'red.png' })) },
    /colors: \+3/,
  ],
])('a card says %s', async (_, fields, shown, hidden) => {
  const { text } = await show(fields);
  expect(text()).toMatch(shown);
  if (hidden) expect(text()).not.toMatch(hidden);
});

it.each([
  ['a shop that shows prices on request', { priceReqFeature: true }, {}],
  ['a product whose price is settled for each order', { RFQFeature: true }, { productType: 'quotation' }],
] as const)('shows no price and no way into the cart: %s', async (_, environment, fields) => {
  const { text } = await show(fields, { environment });
  expect(text()).toBe('TeaFirst flush');
});

it('puts a product into the cart once, however often it is tapped', async () => {
  const { find, press, text } = await show({ maxQty: 2 });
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

it('counts up to what one person may have, and down to nothing', async () => {
  const { press, text, told } = await show({ maxQty: 9, productQty: '2' }, { inCart: { quantity: 1 } });
  await press('.more');
  await press('.more');
  expect(text()).toMatch(/− 2 \+$/);
  expect(told).toHaveBeenCalledExactlyOnceWith('max_quantity_reach_msg');
  await press('app-quantity-stepper button');
  await press('app-quantity-stepper button');
  expect(text()).toMatch(/add_item$/);
  expect(documents.delete).toHaveBeenCalledExactlyOnceWith('users/u1/cart/line');
});

it('shows the pack that is in the cart, since that is what its buttons change', async () => {
  const { text } = await show(packs('', '1'), { inCart: { quantity: 4, pack: { weight: 'pack 2' } } });
  expect(text()).toMatch(/pack 2 \$51.00.*− 4 \+$/);
});

it.each([
  ['its name', packs('', ''), '.pack'],
  ['the button, when the first is sold out', packs('0', ''), '.action'],
])('lets people choose among packs by %s', async (_, fields, button) => {
  const { press } = await show(fields);
  await press(button);
  expect(ask).toHaveBeenCalledWith('pricelist-modal', expect.anything());
  expect(documents.set).not.toHaveBeenCalled();
});

it.each([
  ['heart', 'in a shop', 'shop', ['wishlist:heartClicked', 'parent', 'not_in_list']],
  ['trash', 'on the wishlist', 'wishlist', ['wishlist:deleteProduct', 'tea']],
])('has a %s %s', async (_, __, gridType, request) => {
  const { press, asked } = await show({ ptype: 'child', parentId: 'parent' }, { gridType });
  await press('.corner');
  expect(asked).toHaveBeenCalledWith(...request);
});

it('leads to the product, of an option to that on whose page it stands', async () => {
  const { press, navigateForward } = await show({ ptype: 'child', parentId: 'parent' });
  await press('.name');
  expect(navigateForward).toHaveBeenCalledWith('product-details', {
    state: expect.objectContaining({ productId: 'parent' }),
  });
});

it('names the seller where the shop wants it', async () => {
  const { text, settled } = await show({ vendorName: 'Spice House' });
  expect(text()).not.toContain('Spice House');
  TestBed.inject(VendorService).vendorSettings.set({ ...singleVendorSettings, showVendorInfo: true });
  await settled();
  expect(text()).toContain('SHARED.by: Spice House');
});

it('offers packs on a slide only together, and shows there what is saved even without prices', async () => {
  const fields = { ...packs('', ''), priceList: [packWith({ price: 60, discountedPrice: 50 })] };
  const { press, text } = await show(fields, {
    kind: 'slide',
    inCart: { quantity: 1, pack: { weight: '500 g' } },
  });
  expect(text()).toMatch(/add_to_cart$/);
  await press('.action');
  expect(ask).toHaveBeenCalledWith('pricelist-modal', expect.anything());
});
