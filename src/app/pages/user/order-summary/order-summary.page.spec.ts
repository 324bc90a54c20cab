import type { CartItem } from '#domain/cart/cart-item';
import type { WithId } from '#domain/cloud/values';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import type { AppliedCoupon, OrderQuote } from '#domain/order/order-quote';
import type { OrderLine } from '#domain/order/order-line';
import type { Address } from '#domain/user/address';
import { CartRefresh } from '#app/services/cart/cart-refresh';
import { DeliverySettingsService } from '#app/services/delivery-settings/delivery-settings.service';
import { UserService } from '#app/services/user/user.service';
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
  extraCharges: { charge: 0 },
} as WithId<CartItem>;
const line: OrderLine = { ...rice, gstObj: { value: 0, total: 0 } };
const quote: OrderQuote = {
  products: [line],
  delivery: { deliveryCost: 40, status: 'deliverable', freeDeliveryAmount: 1000 },
  ...{ totalMrp: 200, discountOnMrp: 0, totalGst: 0, totalPayable: 240, extraCharge: 0, quoteId: 'q' },
  deliveryGstObj: { value: 0, total: 0 },
};
const coupon: AppliedCoupon = {
  data: { couponId: 'ten' },
  details: {
    totalCouponDiscount: 20,
    totalGst: 0,
    totalAmountToPaid: 220,
    products: [{ ...line, couponDiscount: 20 }],
  },
};
const delivery = { isStorePickup: true, storePickupCharges: '15' } as DeliverySettings;

const place = 'ion-footer ion-button';
const shownTotal = (page: HTMLElement) => page.querySelector('ion-footer b')?.textContent;

async function open() {
  const screen = await openScreen(OrderSummaryPage, {
    stored: {
      productsInCart: [rice],
      userDefaultAddress: home,
      storeInfo: { storeAddress: { address: '21, Market Road' } } as never,
    },
    providers: [
      { provide: UserService, useValue: { getUserDetails: async () => ({ customerGstNo: '32ABC' }) } },
      { provide: DeliverySettingsService, useValue: { getCustomDelivery: async () => [] } },
      {
        provide: CartRefresh,
        useValue: {
          getFreeProductLimits: async () => [],
          compareCartWithUpdatedCart: async () => ({ cartUpdated: false }),
        },
      },
    ],
  });
  await screen.hear('delivery-settings:publishDeliverySettingsData', delivery);
  await screen.hear('admin-settings:publishPaymentInfoData', undefined);
  return screen;
}

async function choose({ find, settled }: Awaited<ReturnType<typeof open>>, way: string) {
  const ways = find('app-delivery-choice ion-segment');
  ways.dispatchEvent(new CustomEvent('ionChange', { detail: { value: way } }));
  await settled();
}

const placed = ({ asked }: Awaited<ReturnType<typeof open>>) =>
  asked.mock.calls.filter(([topic]) => topic === 'order:placeOrder').map(([, , , , details]) => details);

it('orders what it shows, and once, however often one taps', async () => {
  const screen = await open();
  await screen.press(place);
  expect(placed(screen)).toEqual([]); // nobody knows the price yet

  await screen.hear('delivery-settings:publishOrderPaymentDetails', quote);
  expect(shownTotal(screen.page)).toBe('$240.00');
  await screen.press(place);
  await screen.press(place);
  expect(placed(screen)).toEqual([
    expect.objectContaining({ totalAmountToPaid: 240, delivery: 40, customerGstNo: '' }),
  ]);

  await screen.hear('requestFailed', 'order:placeOrder');
  expect(screen.told).toHaveBeenCalledWith('placing_order_error_msg');
  await screen.hear('admin-settings:publishPaymentInfoData', undefined);
  await screen.hear('delivery-settings:publishDeliverySettingsData', delivery);
  await screen.hear('delivery-settings:publishOrderPaymentDetails', quote);
  await screen.press(place);
  expect(placed(screen)).toHaveLength(2);
});

it('takes a coupon off, and gives it up with another way of delivery', async () => {
  const screen = await open();
  await screen.hear('delivery-settings:publishOrderPaymentDetails', quote);
  await screen.hear('coupon-codes:couponCodeApplied', coupon);
  expect(shownTotal(screen.page)).toBe('$220.00');

  await choose(screen, 'pickup');
  expect(shownTotal(screen.page)).toBe('$215.00');
  await screen.press(place);
  expect(placed(screen)).toEqual([
    expect.objectContaining({
      couponId: '',
      delivery: 0,
      storePickupObj: { charges: 15, storeAddress: { address: '21, Market Road' } },
    }),
  ]);
});

it('says what the shop does not agree to', async () => {
  const screen = await open();
  await screen.hear('delivery-settings:publishOrderPaymentDetails', quote);
  await screen.press(place);
  await screen.hear('order:orderRefused', 'not-enough-left');
  expect(screen.told).toHaveBeenCalledWith('remove_ofs_products');
  expect(screen.navigateForward).toHaveBeenCalledWith('user-cart');
});

it('keeps what was chosen when the shop refuses the order', async () => {
  const screen = await open();
  await screen.hear('delivery-settings:publishOrderPaymentDetails', quote);
  await choose(screen, 'pickup');
  await screen.press(place);
  await screen.hear('order:orderRefused', 'coupon-not-valid');
  await screen.hear('delivery-settings:publishDeliverySettingsData', delivery);
  await screen.hear('admin-settings:publishPaymentInfoData', undefined);
  await screen.hear('delivery-settings:publishOrderPaymentDetails', quote);
  expect(shownTotal(screen.page)).toBe('$215.00');
});
