import { signal } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import type { Product } from '#domain/product/product';
import { packWith, productWith } from '#testing/product';
import { CartService } from '#app/services/cart/cart.service';
import { openScreen, type ScreenOptions } from '../../testing/open-screen.ts';
import PricelistModalPage from './pricelist-modal.page.ts';

const cart = {
  products: signal<readonly Partial<CartItem & { id: string }>[]>([]),
  isLoading: signal(false),
  addProductToCart: vi.fn<(item: CartItem) => Promise<void>>(),
  changeQuantity: vi.fn<(id: string, quantity: number) => void>(),
};

async function open(fields: Partial<Product>, options: ScreenOptions = {}) {
  const data = productWith({ isPriceList: true, variantType: 'variant', ...fields });
  const screen = await openScreen(PricelistModalPage, {
    stored: { uid: 'u1', userRole: 'user' },
    ...options,
    inputs: { product: { id: 'tea', data } },
    providers: [{ provide: CartService, useValue: cart }],
  });
  const rows = () =>
    [...screen.page.querySelectorAll('app-price-list-row')].map(row =>
      row.textContent.replaceAll(/\s+/g, ' '),
    );
  return { ...screen, rows };
}

const twoPacks = { priceList: [packWith(), packWith({ weight: '1 kg', price: 200, discountedPrice: 175 })] };

it('adds and updates each pack as a separate cart line', async () => {
  const line = {
    id: 'line',
    productId: 'tea',
    quantity: 3,
    pack: { weight: '1 kg', variantType: '', price: 175 },
  };
  cart.products.set([line]);
  const { press, rows } = await open(twoPacks);
  expect(rows()).toEqual([
    expect.stringMatching(/500 g \$100.00 SHOP_CATEGORIES.add_to_cart/),
    expect.stringMatching(/1 kg \$175.00 \$200.00SHOP_CATEGORIES.off .*− 3 \+/),
  ]);
  await press('app-price-list-row ion-button');
  expect(cart.addProductToCart).toHaveBeenCalledWith(
    expect.objectContaining({ quantity: 1, pack: expect.objectContaining({ weight: '500 g' }) as object }),
  );
  await press('.more');
  expect(cart.changeQuantity).toHaveBeenCalledWith('line', 4);
});

it('lists no pack without a price', async () => {
  const unpriced = packWith({ weight: '2 kg', ...({ price: null, discountedPrice: null } as object) });
  const { rows } = await open({ priceList: [unpriced, packWith()] });
  expect(rows()).toEqual([expect.stringContaining('500 g')]);
});

const soldOut = { stopWhenNoQty: true, priceList: [packWith({ totalQuantity: '0' })] };
const quotation = { productType: 'quotation', priceList: [packWith({ totalQuantity: '5' })] } as const;
const slabs = { active: true, variantSlabs: { '500 g': [{ qty: [2, 9], price: 90, mrp: 100 }] } } as const;

it.each<[string, Partial<Product>, row: RegExp, hasFooter?: boolean, environment?: object]>([
  ['sold out', soldOut, /PRICELIST_MODAL.out_of_stock$/],
  ['priced in quantity slabs', { ...twoPacks, priceSlabs: slabs }, /SHARED.view$/],
  [
    'priced by quotation',
    quotation,
    /^500 gPRODUCT_DETAILS.qty_left_msg .*add_to_cart$/,
    true,
    { RFQFeature: true },
  ],
  ['booked by appointment', { ...twoPacks, productType: 'appointment' }, /PRICELIST_MODAL.book_now$/, false],
  ['shown without prices', twoPacks, /^500 g$/, false, { priceReqFeature: true }],
])(
  'renders the row and footer of a product that is %s',
  async (_, fields, row, hasFooter = true, environment = {}) => {
    cart.products.set([]);
    const { find, rows } = await open(fields, { environment });
    expect(rows()[0]!.trim()).toMatch(row);
    expect(!!find('ion-footer')).toBe(hasFooter);
  },
);
