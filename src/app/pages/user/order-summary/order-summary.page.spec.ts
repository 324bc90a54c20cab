import { TestBed } from '@angular/core/testing';
import { MAX_NOTE_LENGTH, type CartItem } from '#domain/cart/cart-item';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import type { FreeProductOffer } from '#domain/order/free-product-offer';
import type { CouponResult, OrderQuote } from '#domain/order/order-quote';
import type { OrderLine } from '#domain/order/order-line';
import type { OrderRejection } from '#domain/order/order-rejection';
import { withDefaults } from '#domain/settings/read-settings';
import type { Address } from '#domain/user/address';
import type { User } from '#domain/user/user';
import { UnansweredError } from '#app/platform/cloud/unanswered-error';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartRefresh } from '#app/services/cart/cart-refresh';
import { DeliverySettingsService } from '#app/services/delivery-settings/delivery-settings.service';
import { CurrentUser } from '#app/services/user/current-user';
import { UserAddresses } from '#app/services/user/user-addresses';
import { VendorService } from '#app/services/vendor/vendor.service';
import { openScreen } from '../../testing/open-screen.ts';
import OrderSummaryPage from './order-summary.page.ts';

const home = {
  id: 'home',
  name: 'Asha',
  address: '12, Princess Street',
  pincode: '682001',
} as WithId<Address>;
const rice = {
  ...{ id: 'line', productId: 'rice', name: 'Rice', quantity: 2, price: 100, status: true, totalQty: '' },
} as WithId<CartItem>;
const line: OrderLine = { ...rice, gstObj: { value: 0, total: 0 } };
const quote: OrderQuote = {
  products: [line],
  delivery: { deliveryCost: 40, status: 'deliverable', freeDeliveryAmount: 1000 },
  ...{ totalMrp: 200, discountOnMrp: 0, totalGst: 0, totalPayable: 240, extraCharge: 0, quoteId: 'q' },
  deliveryGstObj: { value: 0, total: 0 },
  notInRegion: [],
};
const coupon: CouponResult = {
  success: true,
  data: { couponId: 'ten' },
  details: {
    totalCouponDiscount: 20,
    totalGst: 0,
    totalAmountToPaid: 220,
    products: [{ ...line, couponDiscount: 20 }],
  },
};
const delivery = { isStorePickup: true, storePickupCharges: '15' } as DeliverySettings;

const placeOrderButton = 'ion-footer ion-button';
const getCustomDelivery = vi.fn<DeliverySettingsService['getCustomDelivery']>(async () => []);
const shownTotal = (page: HTMLElement) => page.querySelector('ion-footer b')?.textContent;

async function open(
  refreshCheckout = async () => false,
  offers: FreeProductOffer[] | null = [],
  cartUpdated = false,
) {
  const screen = await openScreen(OrderSummaryPage, {
    stored: {
      productsInCart: [rice],
      userDefaultAddress: home,
      storeInfo: { storeAddress: { address: '21, Market Road' } } as never,
    },
    providers: [
      { provide: ModalPages, useValue: { open: async () => ({ couponName: 'TEN' }) } },
      { provide: UserAddresses, useFactory: () => Object.assign(new UserAddresses(), { refreshCheckout }) },
      { provide: DeliverySettingsService, useValue: { getCustomDelivery } },
      { provide: VendorService, useValue: { getExclusiveVendors: async () => ['vera'] } },
      {
        provide: CartRefresh,
        useValue: {
          getFreeProductLimits: async () => offers ?? undefined,
          compareCartWithUpdatedCart: async () => ({ cartUpdated }),
        },
      },
    ],
  });
  TestBed.inject(CurrentUser).record.set({ customerGstNo: '32ABC' } as WithId<User>);
  await screen.emit('delivery-settings:publishDeliverySettingsData', delivery);
  await screen.emit('delivery-settings:publishManageSlots', []);
  await screen.emit('admin-settings:publishPaymentInfoData', withDefaults('payment/info'));
  return screen;
}

async function selectDeliveryMethod({ find, settled }: Awaited<ReturnType<typeof open>>, method: string) {
  const segment = find('app-delivery-choice ion-segment');
  segment.dispatchEvent(new CustomEvent('ionChange', { detail: { value: method } }));
  await settled();
}

const placedOrders = ({ published }: Awaited<ReturnType<typeof open>>) =>
  published.mock.calls.filter(([topic]) => topic === 'order:placeOrder').map(([, , , , details]) => details);

const refuseOrder = ({ answer }: Awaited<ReturnType<typeof open>>, reason: OrderRejection) =>
  answer('order:placeOrder', () => Promise.reject(new ApiError('conflict', reason)));

it('places the displayed order only once, however often the button is tapped', async () => {
  const screen = await open();
  let fail!: (error: ApiError) => void;
  screen.answer('order:placeOrder', () => new Promise((_, reject) => (fail = reject)));
  await screen.press(placeOrderButton);
  expect(placedOrders(screen)).toEqual([]); // no quote yet

  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  expect(shownTotal(screen.page)).toBe('$240.00');
  await screen.press(placeOrderButton);
  await screen.press(placeOrderButton);
  expect(placedOrders(screen)).toEqual([
    expect.objectContaining({ totalAmountToPaid: 240, delivery: 40, customerGstNo: '' }),
  ]);

  fail(new ApiError('unavailable'));
  await screen.settled();
  expect(screen.notified).toHaveBeenCalledWith('placing_order_error_msg');
  await screen.emit('admin-settings:publishPaymentInfoData', withDefaults('payment/info'));
  await screen.emit('delivery-settings:publishDeliverySettingsData', delivery);
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  await screen.press(placeOrderButton);
  expect(placedOrders(screen)).toHaveLength(2);
  fail(new UnansweredError());
  await screen.settled();
  expect(screen.notified).toHaveBeenLastCalledWith('not_answered');
});

it('sells what the region of the address does not have only for pickup, and says which products it is', async () => {
  const screen = await open();
  await screen.emit('delivery-settings:publishOrderPaymentDetails', { ...quote, notInRegion: ['rice'] });
  expect(screen.find('app-ordered-lines').textContent).toContain('SHARED.not_in_region');
  await screen.press(placeOrderButton);
  expect(screen.notified).toHaveBeenCalledWith('order_not_deliverable');
  expect(placedOrders(screen)).toEqual([]);
  await selectDeliveryMethod(screen, 'pickup');
  expect(screen.find('app-ordered-lines').textContent).not.toContain('SHARED.not_in_region');
  await screen.press(placeOrderButton);
  expect(placedOrders(screen)).toHaveLength(1);
});

it.each([
  ['no amount for a product that has lost its price', false, null],
  ['that a product costs nothing', true, '$0.00'],
])('shows %s', async (_, status, amount) => {
  const { emit, page } = await open();
  const products = [{ ...line, price: 0, status }];
  await emit('delivery-settings:publishOrderPaymentDetails', { ...quote, products });
  expect(page.querySelector('app-ordered-lines .amount')?.textContent ?? null).toBe(amount);
});

it.each([true, false])('says whether prices have changed since the cart was opened: %s', async hasChanged => {
  const { page } = await open(undefined, undefined, hasChanged);
  expect(page.querySelectorAll('app-cart-change-note')).toHaveLength(Number(hasChanged));
});

it('says at the note of a product that it is too long, instead of cutting it off', async () => {
  const { type, press, find, emit, ...screen } = await open();
  await emit('admin-settings:storeInfo', { allowComment: true } as never);
  await emit('delivery-settings:publishOrderPaymentDetails', quote);
  await type('ion-textarea', 'x'.repeat(MAX_NOTE_LENGTH + 1));
  await press(placeOrderButton);
  expect(find('.note + app-field-error').textContent).toBe('ADMIN_KIT.max_length');
  expect(screen.published).not.toHaveBeenCalledWith(
    'order:placeOrder',
    ...Array<unknown>(4).fill(expect.anything()),
  );
});

it('leaves out a note that the customer cannot see, because the shop has turned notes off', async () => {
  const screen = await open();
  await screen.emit('admin-settings:storeInfo', { allowComment: true } as never);
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  await screen.type('ion-textarea', 'x'.repeat(MAX_NOTE_LENGTH + 1));
  await screen.emit('admin-settings:storeInfo', { allowComment: false } as never);
  await screen.press(placeOrderButton);
  const other: unknown = expect.anything();
  const products = [expect.objectContaining({ commentMsg: '' })];
  expect(screen.published).toHaveBeenCalledWith('order:placeOrder', products, other, other, other);
});

it("adds the shop's free product to an order from a vendor who delivers only on their own", async () => {
  const gift = { ...rice, productId: 'tea', price: 0, quantity: 1, vendorId: '' };
  const offer = { id: 'gift', orderAmount: 100, freeProduct: gift } as unknown as FreeProductOffer;
  const screen = await open(undefined, [offer]);
  const products = [{ ...line, vendorId: 'vera' }];
  await screen.emit('delivery-settings:publishOrderPaymentDetails', { ...quote, products });
  await screen.press(placeOrderButton);
  expect(placedOrders(screen)).toEqual([expect.objectContaining({ freeProductsAdded: ['gift'] })]);
});

it('takes off the discount of a membership that ends while the page is open', async () => {
  const screen = await open();
  const setMembership = (membership: User['membership']) =>
    TestBed.inject(CurrentUser).record.set({ membership } as WithId<User>);
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  setMembership({ isMember: true, planConfig: { discount: 10, validTill: '2999-01-01' } });
  await screen.settled();
  expect(shownTotal(screen.page)).toBe('$220.00');
  setMembership({ isMember: false, planConfig: {} });
  await screen.settled();
  await screen.press(placeOrderButton);
  expect(placedOrders(screen)).toEqual([
    expect.objectContaining({ membershipDiscount: 0, totalAmountToPaid: 240 }),
  ]);
});

it('delivers to the address as it was changed on another device', async () => {
  const corrected = { ...home, address: '21, Princess Street' };
  const screen = await open(async () => {
    await TestBed.inject(LocalStore).set('userDefaultAddress', corrected);
    return true;
  });
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  await screen.press(placeOrderButton);
  const other = expect.anything();
  expect(screen.published).toHaveBeenCalledWith('order:placeOrder', other, other, corrected, other);
});

it('applies a coupon, and removes it when the delivery method changes', async () => {
  const screen = await open();
  screen.answer('coupon-codes:verifyCouponCode', () => coupon);
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  await screen.press('app-coupon-choice button');
  expect(shownTotal(screen.page)).toBe('$220.00');

  await selectDeliveryMethod(screen, 'pickup');
  expect(shownTotal(screen.page)).toBe('$215.00');
  await screen.press(placeOrderButton);
  expect(placedOrders(screen)).toEqual([
    expect.objectContaining({
      couponId: '',
      delivery: 0,
      storePickupObj: { charges: 15, storeAddress: { address: '21, Market Road' } },
    }),
  ]);
});

it.each([
  ['not-enough-left', 'remove_ofs_products'],
  ['amount-not-accepted', 'issue_in_cart_msg'],
] as const)('shows why the server rejected the order: %s', async (reason, message) => {
  const screen = await open();
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  refuseOrder(screen, reason);
  await screen.press(placeOrderButton);
  expect(screen.notified).toHaveBeenCalledWith(message);
  expect(screen.navigateForward).toHaveBeenCalledWith('user-cart', { state: { view: 'cart' } });
});

it('preserves the delivery method when the server rejects the order', async () => {
  const screen = await open();
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  await selectDeliveryMethod(screen, 'pickup');
  refuseOrder(screen, 'coupon-not-valid');
  await screen.press(placeOrderButton);
  await screen.emit('delivery-settings:publishDeliverySettingsData', delivery);
  await screen.emit('delivery-settings:publishManageSlots', []);
  await screen.emit('admin-settings:publishPaymentInfoData', withDefaults('payment/info'));
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  expect(shownTotal(screen.page)).toBe('$215.00');
});

it('does not take an order while it is unknown which free product belongs to it', async () => {
  const screen = await open(undefined, null);
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  expect(shownTotal(screen.page)).toBeUndefined();
  expect(screen.find(placeOrderButton).textContent).toContain('SHARED.retry');
});

it('reads the delivery options again if they could not be read, instead of offering fewer', async () => {
  getCustomDelivery.mockResolvedValueOnce(undefined).mockResolvedValueOnce([{ id: 'Express' } as never]);
  const screen = await open();
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  expect(shownTotal(screen.page)).toBeUndefined();
  await screen.press(placeOrderButton); // now offers to try again
  await screen.emit('delivery-settings:publishDeliverySettingsData', delivery);
  await screen.emit('admin-settings:publishPaymentInfoData', withDefaults('payment/info'));
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  expect(screen.find('app-delivery-choice ion-select').textContent).toContain('Express');
  expect(shownTotal(screen.page)).toBe('$240.00');
});

it('keeps an applied coupon that could not be verified again, until the customer removes it', async () => {
  const screen = await open();
  const verify = vi.fn().mockResolvedValueOnce(coupon).mockRejectedValue(new ApiError('unavailable'));
  screen.answer('coupon-codes:verifyCouponCode', verify);
  refuseOrder(screen, 'delivery-time-taken');
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  await screen.press('app-coupon-choice button');
  await screen.press(placeOrderButton);
  await screen.emit('delivery-settings:publishDeliverySettingsData', delivery);
  await screen.emit('admin-settings:publishPaymentInfoData', withDefaults('payment/info'));
  await screen.emit('delivery-settings:publishOrderPaymentDetails', { ...quote, quoteId: 'new' });
  expect(shownTotal(screen.page)).toBeUndefined();
  expect(screen.find('app-coupon-choice').textContent).toContain('TEN');
  await screen.press('app-coupon-choice ion-button');
  expect(shownTotal(screen.page)).toBe('$240.00');
});

it.each<[string, string, CouponResult, string]>([
  ['applies it again', '$220.00', coupon, ''],
  ['says why it is no longer valid', '$240.00', { success: false, failureMsg: 'Used up' }, 'Used up'],
])('verifies the coupon after a rejected order, and %s', async (_, total, result, reason) => {
  const screen = await open();
  let respond!: (result: CouponResult) => void;
  screen.answer('coupon-codes:verifyCouponCode', () => new Promise(resolve => (respond = resolve)));
  refuseOrder(screen, 'delivery-time-taken');
  await screen.emit('delivery-settings:publishOrderPaymentDetails', quote);
  await screen.press('app-coupon-choice button');
  respond(coupon);
  await screen.settled();
  await screen.press(placeOrderButton);
  await screen.emit('delivery-settings:publishDeliverySettingsData', delivery);
  await screen.emit('delivery-settings:publishManageSlots', []);
  await screen.emit('admin-settings:publishPaymentInfoData', withDefaults('payment/info'));
  await screen.emit('delivery-settings:publishOrderPaymentDetails', { ...quote, quoteId: 'new' });
  expect(shownTotal(screen.page)).toBeUndefined(); // so the order cannot be placed without the coupon

  respond(result);
  await screen.settled();
  expect(shownTotal(screen.page)).toBe(total);
  expect(screen.find('app-coupon-choice app-field-error').textContent).toBe(reason);
});
