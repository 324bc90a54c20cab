import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { EnvironmentConfig } from '#domain/config/environment';
import type { Product } from '#domain/product/product';
import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';
import type { StoredValues } from '#app/platform/storage/stored-values';
import { QuantityPrompt } from '#app/components/ui/quantity-stepper/quantity-prompt';
import { Documents } from '#app/platform/cloud/documents';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartService } from '#app/services/cart/cart.service';
import { SharedLinks } from '#app/services/shared/shared-links';
import { VendorService } from '#app/services/vendor/vendor.service';
import { singleVendorSettings } from '#app/services/vendor/vendor-settings';
import { openScreen } from '../../testing/open-screen.ts';
import ProductDetailsPage from './product-details.page.ts';

const shirt: Product = {
  ...{ prodName: 'Shirt', nameToSearch: 'shirt', prodDesc: '<p>Cotton</p>', categories: [], brands: [] },
  ...{ prodPrice: 60, discountedPrice: 49.5, discount: 17.5, createdAt: new Date(), sortedAt: new Date() },
};
const pack = (weight: string, totalQuantity = '', price = 100, discountedPrice = 80) => ({
  ...{ weight, totalQuantity, price, discountedPrice },
});
const packs = (...priceList: ReturnType<typeof pack>[]): Partial<Product> => ({
  isPriceList: true,
  priceList,
});

interface Scenario {
  environment?: Partial<EnvironmentConfig>;
  stored?: Partial<StoredValues>;
  /** The product was passed in by a list page, and the server has not responded yet. */
  isFromList?: boolean;
}

async function openProduct(
  fields: Partial<Product> = {},
  { environment, stored, isFromList }: Scenario = {},
) {
  const product = { ...shirt, ...fields };
  const addProductToCart = vi.fn();
  const socialShare = vi.fn();
  const promptQuantity = vi.fn<() => Promise<number | undefined>>();
  const openModal = vi.fn();
  const screen = await openScreen(ProductDetailsPage, {
    environment,
    stored: { uid: 'asha', userRole: 'user', ...stored },
    state: { productId: 'shirt', ...(isFromList && { product }) },
    providers: [
      { provide: Documents, useValue: { read: async () => undefined, list: async () => [], set: vi.fn() } },
      { provide: CartService, useValue: { products: signal([]), addProductToCart } },
      { provide: QuantityPrompt, useValue: { ask: promptQuantity } },
      { provide: SharedLinks, useValue: { socialShare } },
      { provide: ModalPages, useValue: { open: openModal } },
    ],
  });
  if (!isFromList) await screen.emit('product:publishgetProductWithId', product, 'shirt');
  const text = (selector: string) => screen.find(selector)?.textContent.replace(/\s+/g, ' ').trim();
  const footer = () =>
    [...screen.page.querySelectorAll('ion-footer ion-button')].map(({ textContent }) => textContent.trim());
  const increment = async (times = 1) => {
    for (let tap = 0; tap < times; tap++) await screen.press('.more');
  };
  const type = async (quantity: number | undefined) => {
    promptQuantity.mockResolvedValue(quantity);
    await screen.press('.number');
  };
  return { ...screen, addProductToCart, openModal, socialShare, text, footer, increment, type };
}

it.each<[string, Partial<Product>, string]>([
  ['three shirts', {}, '$148.50 $180.00'],
  ['a product without a discount', { discountedPrice: 60 }, '$180.00'],
  ['a single pack, whatever the quantity', packs(pack('500 g')), '$80.00 $100.00'],
  ['packs of pieces', { ...packs(pack('6')), variantType: 'pieces' }, '$80.00 / PRODUCT_DETAILS.pc$100.00'],
  [
    'a quantity that reaches a price slab',
    { priceSlabs: { active: true, singleSlabs: [{ qty: [3, 9], price: 40, mrp: 60 }] } },
    '$120.00 $180.00',
  ],
])('shows the price of %s', async (_, fields, price) => {
  const { increment, text } = await openProduct(fields);
  await increment(2);
  expect(text('app-price')).toBe(price);
});

const [add, buy] = ['PRODUCT_DETAILS.add_to_cart', 'PRODUCT_DETAILS.buy_now'];
const soldOut: Partial<Product> = { stopWhenNoQty: true, productQty: '0' };
const unpriced: Partial<Product> = { prodPrice: null, discountedPrice: null };
const onRequest: Scenario = { environment: { priceReqFeature: true } };

it.each<[string, Partial<Product>, Scenario, string[], boolean]>([
  ['is in stock', {}, {}, [add, buy], true],
  ['is sold out', soldOut, {}, ['SHARED.notify_me'], false],
  [
    'is sold out in some packs',
    { ...soldOut, ...packs(pack('1', '4'), pack('2', '0')) },
    {},
    [add, buy],
    true,
  ],
  ['was deactivated by its vendor', { ...soldOut, inactiveByVendor: true }, {}, [], false],
  ['was hidden by the shop', { status: false }, {}, [], false],
  [
    'has no price, and is no longer sold by quotation',
    { ...unpriced, productType: 'quotation' },
    {},
    [],
    false,
  ],
  ['has its price on request', {}, onRequest, [], false],
  [
    'has its price unlocked for this user',
    {},
    { ...onRequest, stored: { showPrices: true } },
    [add, buy],
    true,
  ],
  ['is an appointment', { productType: 'appointment' }, {}, ['PRODUCT_DETAILS.book_now'], false],
])('shows the purchase controls for a product that %s', async (_, fields, scenario, buttons, hasStepper) => {
  const { find, footer } = await openProduct(fields, scenario);
  expect(footer()).toEqual(buttons);
  expect(!!find('app-quantity-stepper')).toBe(hasStepper);
});

it.each<[string, Partial<Product>]>([
  ['a product without a price', unpriced],
  ['an appointment whose price is agreed later', { ...unpriced, productType: 'appointment' }],
  ['packs without a price', packs(pack('500 g', '', null!, null!))],
])('shows no price for %s', async (_, fields) => {
  const { find } = await openProduct(fields);
  expect(find('app-price')).toBeNull();
});

it('sells fewer pieces than in the first price slab only if the product has a regular price', async () => {
  const priceSlabs = { active: true, singleSlabs: [{ qty: [2, 9] as [number, number], price: 40, mrp: 60 }] };
  const { find, increment, text } = await openProduct({ ...unpriced, priceSlabs });
  const isSold = () => !find<HTMLIonButtonElement>('ion-footer ion-button').disabled;
  expect([find('app-price'), isSold()]).toEqual([null, false]);
  await increment();
  expect([text('app-price'), isSold()]).toEqual(['$80.00 $120.00', true]);
});

it('shows the data passed by the list until the server responds', async () => {
  const { emit, increment, text } = await openProduct({}, { isFromList: true });
  await increment();
  expect(text('app-price')).toBe('$99.00 $120.00');
  await emit('product:publishgetProductWithId', { ...shirt, discountedPrice: 50 }, 'shirt');
  expect(text('app-price')).toBe('$100.00 $120.00');
});

it('ignores late responses for another product or option', async () => {
  const { emit, text } = await openProduct({ options: [{ optionId: 'red', coverPic: '' }] });
  await emit('product:publishgetProductWithId', { ...shirt, prodName: 'Trousers' }, 'trousers');
  await emit('product-options:publishOptionData', { ...shirt, prodName: 'Red shirt' }, [], 'red');
  expect(text('h1')).toBe('Shirt');
});

it('shows an empty state with a home button when the product no longer exists', async () => {
  const { footer, emit, navigateRoot, press, text } = await openProduct();
  await emit('product:publishgetProductWithId', undefined, 'shirt');
  expect(text('h2')).toBe('PRODUCT_DETAILS.no_product_available');
  expect(footer()).toEqual([]);
  await press('app-empty-state ion-button');
  expect(navigateRoot).toHaveBeenCalledWith('tabs');
});

it("opens the seller's page before the seller's record has loaded", async () => {
  const { navigateForward, press } = await openProduct({ vendorId: 'vera', vendorName: 'Vera' });
  const { vendorSettings } = TestBed.inject(VendorService);
  vendorSettings.set({ ...singleVendorSettings, showVendorInfo: true });
  await vi.waitFor(() => press('.meta button'));
  const state = { vendorId: 'vera', vendorName: 'Vera' };
  expect(navigateForward).toHaveBeenCalledWith('vendor-info', { state });
});

describe('a color option', () => {
  const options = [{ optionId: 'red', coverPic: '' }];
  const swatch = (position: number) => `app-option-swatches button:nth-child(${position})`;

  it('is added to the cart under its own id', async () => {
    const { addProductToCart, published, emit, press, text, type } = await openProduct({ options });
    await type(4);
    await press(swatch(2));
    expect(published).toHaveBeenLastCalledWith('product-options:getOptionData', 'shirt', 'red');
    await emit('product-options:publishOptionData', { ...shirt, prodName: 'Red shirt' }, options, 'red');
    expect(text('h1')).toBe('Red shirt');
    await press('ion-footer ion-button');
    expect(addProductToCart).toHaveBeenCalledWith(
      expect.objectContaining({ productId: 'red', parentProductId: 'shirt', quantity: 1, price: 49.5 }),
    );
    await press(swatch(1));
    expect(text('h1')).toBe('Shirt');
  });

  it('keeps the selected size', async () => {
    const sizes = packs(pack('S'), pack('L', '', 120, 90));
    const { emit, page, press, settled, text } = await openProduct({ options, ...sizes });
    const choose = new CustomEvent('ionChange', { detail: { value: 'L' } });
    page.querySelector('.packs')!.dispatchEvent(choose);
    await settled();
    await press(swatch(2));
    await emit('product-options:publishOptionData', { ...shirt, ...sizes }, options, 'red');
    expect(text('app-price')).toBe('$90.00 $120.00');
  });

  it('is not for sale while its base product is not', async () => {
    const { emit, footer, press, text } = await openProduct({ options, status: false });
    await press(swatch(2));
    await emit('product-options:publishOptionData', { ...shirt, prodName: 'Red shirt' }, options, 'red');
    expect([text('h1'), text('.chips'), footer()]).toEqual([
      'Red shirt',
      expect.stringContaining('SHARED.not_available'),
      [],
    ]);
  });

  it('falls back to the base product if it no longer exists', async () => {
    const { find, emit, press, text, notified } = await openProduct({ options });
    await press(swatch(2));
    await emit('product-options:publishOptionData', undefined, [], 'red');
    expect(notified).toHaveBeenCalledWith('no_product_available');
    expect(text('h1')).toBe('Shirt');
    expect(find(swatch(1)).getAttribute('aria-pressed')).toBe('true');
  });
});

it.each<[string, Partial<Product>, number, string]>([
  ['the maximum per customer', { maxQty: 5 }, 5, '5'],
  ['more than the maximum per customer', { maxQty: 5 }, 6, '1'],
  ['all remaining stock', { stopWhenNoQty: true, productQty: '3' }, 3, '3'],
  ['more than the stock', { stopWhenNoQty: true, productQty: '3' }, 4, '1'],
  ['more than the stock when overselling is allowed', { productQty: '3' }, 4, '4'],
  ['a large number when stock is not tracked', { stopWhenNoQty: true, productQty: '' }, 400, '400'],
])('validates a typed quantity: %s', async (_, fields, quantity, expected) => {
  const { text, notified, type } = await openProduct(fields);
  await type(quantity);
  expect(text('.number')).toBe(expected);
  expect(notified.mock.calls).toEqual(expected === '1' ? [['max_quantity_reach_msg']] : []);
});

it('selects the first pack when a group is selected', async () => {
  const groups = [
    { name: 'Small', variants: ['250 g'] },
    { name: 'Large', variants: ['2 kg', '1 kg'] },
  ];
  const { page, settled, text } = await openProduct({
    ...packs(pack('1 kg', '', 90, 70), pack('250 g'), pack('2 kg', '', 180, 150)),
    variantGroups: { active: true, groups },
  });
  expect(text('app-price')).toBe('$80.00 $100.00');
  const choose = new CustomEvent('ionChange', { detail: { value: 'Large' } });
  page.querySelector('ion-segment')!.dispatchEvent(choose);
  await settled();
  expect(text('app-price')).toBe('$150.00 $180.00');
  expect(text('.packs')).toBe('1 kg2 kg');
});

describe('buy now', () => {
  const buyNow = 'ion-footer ion-button:last-child';

  it.each<[string, Partial<StoredValues>, unknown[]]>([
    ['the order summary', { userDefaultAddress: { address: 'Princess Street' } as never }, ['order-summary']],
    [
      'the address form if there is no address',
      {},
      ['new-address', { state: { routeFromCheckoutPage: true } }],
    ],
  ])('navigates to %s without changing the cart', async (_, stored, next) => {
    const { addProductToCart, navigateForward, press, type } = await openProduct({ minQty: 2 }, { stored });
    await type(2);
    await press(buyNow);
    await vi.waitFor(() => expect(navigateForward).toHaveBeenCalledWith(...next));
    const store = TestBed.inject(LocalStore);
    expect(await store.get('productsInCart')).toMatchObject([
      { id: '', productId: 'shirt', quantity: 2, price: 49.5 },
    ]);
    expect(addProductToCart).not.toHaveBeenCalled();
  });

  it.each<[string, Partial<Product>, Partial<StoredValues>, string]>([
    ['below the minimum quantity', { minQty: 3 }, {}, 'PRODUCT_DETAILS.min_qty_required'],
    [
      'while the shop is closed',
      {},
      { storeInfo: { shopInactive: true, inactiveMsg: 'Back at eight' } as never },
      'Back at eight',
    ],
    ['for an administrator', {}, { userRole: 'admin' }, 'admin_not_place_order_msg'],
  ])('is rejected %s', async (_, fields, stored, message) => {
    const { navigateForward, press, notified } = await openProduct(fields, { stored });
    await press(buyNow);
    await vi.waitFor(() => expect(notified).toHaveBeenCalledWith(message));
    expect(navigateForward).not.toHaveBeenCalled();
  });
});

it.each<[string, Scenario, string]>([
  ['with its price', {}, 'check_out_this_product\nPRODUCT_DETAILS.at\n'],
  ['without its price if prices are on request', onRequest, 'check_out_this_product\nPRODUCT_DETAILS.on\n'],
])('shares the product %s', async (_, scenario, message) => {
  const dynamicLink = 'https://shop.example/product-details/shirt/';
  const { press, socialShare } = await openProduct({ dynamicLink }, scenario);
  await press('.share');
  const subject = 'PRODUCT_DETAILS.check_this_out';
  expect(socialShare).toHaveBeenCalledWith(message, subject, undefined, dynamicLink, 'all');
});

it("opens the booking modal with the selected variant's schedule", async () => {
  const hours = { maxDays: 7, schedules: [{ day: 'Monday' }] };
  const haircut: Partial<Product> = {
    ...packs(pack('Short'), pack('Long', '', 300, 250)),
    productType: 'appointment',
    appointment: { schedules: { variant: [{ name: 'Long', ...hours }] } },
  };
  const { footer, openModal, page, press, settled } = await openProduct(haircut);
  expect(footer()).toEqual(['PRODUCT_DETAILS.book_now']);
  const choose = new CustomEvent('ionChange', { detail: { value: 'Long' } });
  page.querySelector('.packs')!.dispatchEvent(choose);
  await settled();
  await press('ion-footer ion-button');
  const item = { id: 'shirt', name: 'Shirt', price: 250, variant: 'Long' };
  expect(openModal).toHaveBeenCalledWith('appointment-schedules', {
    componentProps: { item, ...hours },
  });
});

const subscription = { isAllowed: true, dailyDiscount: 8, weeklyDiscount: 15, monthlyDiscount: null };

it.each<[string, Partial<Product>, Scenario]>([
  ['while the feature is off, because the menu would not list it', {}, {}],
  [
    'to a product without a price that is no longer sold by quotation',
    { ...unpriced, productType: 'quotation' },
    { environment: { subscriptionFeature: true } },
  ],
])('offers no subscription %s', async (_, fields, scenario) => {
  const { find, emit } = await openProduct({ subscription, ...fields }, scenario);
  await emit('product-subscriptions:publishSettings', { isActive: true } as SubscriptionSettings);
  expect(find('app-subscription-offer ion-item')).toBeNull();
});

it('offers a subscription where the shop and the product allow it', async () => {
  const { find, emit, openModal, press, text } = await openProduct(
    { subscription },
    { environment: { subscriptionFeature: true } },
  );
  expect(find('app-subscription-offer ion-item')).toBeNull();
  const settings = { isActive: true } as SubscriptionSettings;
  await emit('product-subscriptions:publishSettings', settings);
  expect(text('app-subscription-offer')).toBe('PRODUCT_DETAILS.and_save_upto');
  await press('app-subscription-offer ion-item');
  expect(openModal).toHaveBeenCalledWith('create-subscription', {
    componentProps: {
      product: { id: 'shirt', data: expect.objectContaining({ subscription }) },
      subSettings: settings,
    },
  });
});

it("shows the product's ratings and ignores those of another product", async () => {
  const rating = {
    rating: 4,
    review: 'Soft',
    userName: 'Asha',
    status: 'approved',
    createdAt: new Date(),
  } as const;
  const { find, emit, openModal, press, published, text } = await openProduct(
    {},
    { environment: { productRatings: true } },
  );
  await emit('rating:limitedProductRatings', [rating], null, 'trousers');
  expect(text('app-product-ratings')).toBe('');
  await emit('requestFailed', 'rating:getLimitedProductRatings');
  await press('app-product-ratings ion-button');
  expect(find('app-product-ratings ion-spinner')).not.toBeNull();
  expect(published).toHaveBeenLastCalledWith('rating:getLimitedProductRatings', 'shirt');
  await emit('rating:limitedProductRatings', [rating], { avgRating: 4, totalRatings: 4 }, 'shirt');
  expect(text('app-product-ratings article')).toContain('Asha');
  const links = find('app-product-ratings').querySelectorAll('ion-item');
  links.forEach(link => link.click());
  expect(openModal.mock.calls.map(([path]) => path as string)).toEqual(['all-ratings', 'all-ratings']);
});
