import { TestBed, type ComponentFixture } from '@angular/core/testing';
import type { CartItem } from '#domain/cart/cart-item';
import { createCartItem } from '#domain/cart/create-cart-item';
import type { Coupon } from '#domain/coupon/coupon';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import { createMembershipItem } from '#domain/membership/membership-item';
import type { Order } from '#domain/order/order';
import { calculateTerms } from '#domain/payment/payment-terms';
import { noShares } from '#domain/payment/wallet-shares';
import { withDefaults } from '#domain/settings/read-settings';
import { createSubscriptionItem } from '#domain/subscription/subscription-item';
import { createPlan } from '#domain/subscription/subscription-plan';
import { fromShopTime, toShopTime } from '#domain/time/shop-clock';
import { addDays, weekdayName } from '#domain/time/shop-day';
import type { Address } from '#domain/user/address';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { NavController } from '#app/platform/ionic';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartService } from '#app/services/cart/cart.service';
import { CheckoutLauncher } from '#app/services/cart/checkout-launcher';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { CheckoutChoices } from '#app/services/order/checkout-choices';
import type { OrderAwaitingPayment } from '#app/services/order/order.topics';
import { ImagePicker } from '#app/services/shared/image-picker';
import { TestApp } from '#app/services/testing/test-app';
import { BackendProcess } from '#testing/backend-process';
import QuotationCheckoutPage from '../checkout-pages/quotation-checkout/quotation-checkout/quotation-checkout.page.ts';
import OrderSummaryPage from './order-summary.page.ts';

const TIME_ZONE = 'Asia/Kolkata';
const asha = '+911000000005';

let backend: BackendProcess;
let app: TestApp;
let uid: string;
let fixture: ComponentFixture<OrderSummaryPage>;
const navigateForward =
  vi.fn<(path: string, options?: { state: { orderData: OrderAwaitingPayment } }) => void>();
const navigateBack = vi.fn();
const alert = vi.fn<(message: string) => Promise<void>>(async () => {});

/** The next Monday. The shop delivers from 9 to 19 o'clock. */
const monday = (time: string) => {
  const days = Array.from({ length: 7 }, (_, i) => addDays(new Date(), i + 1, TIME_ZONE));
  const day = days.find(day => weekdayName(day, TIME_ZONE) === 'Monday')!;
  return fromShopTime(toShopTime(day, TIME_ZONE).day, time, TIME_ZONE);
};

beforeAll(async () => {
  backend = await BackendProcess.open({}, 'testing/run-movable-clock.ts');
  const coupon: Coupon = {
    ...{ name: 'TEN', qty: 1000, perUser: 1000, type: 'flat', amount: 10, maxDiscount: 0 },
    ...{ minOrderAmount: 0, notApplicableProducts: [], createdAt: new Date() },
    validUpto: '2999-01-01',
  };
  await backend.put('features/coupons/codes/ten', coupon);
  await backend.change('payment/info', { minOrderAmount: '' });
});
afterAll(() => backend.close());
beforeEach(async () => {
  backend.setClock(monday('10:00'));
  await backend.change('features/delivery', {
    isStorePickup: true,
    instantDelivery: { isActive: true, time: 24 },
  });
  start();
  uid = await app.signIn(asha);
  await TestBed.inject(CartService).resetCart();
  await addToCart('baguette');
  await checkOutCart();
});

function start(): void {
  app = TestApp.start(backend);
  navigateForward.mockClear();
  alert.mockClear();
  Object.assign(TestBed.inject(NavController), { navigateForward, navigateBack });
  const dialogs = TestBed.inject(Dialogs);
  vi.spyOn(dialogs, 'presentLoading').mockResolvedValue();
  vi.spyOn(dialogs, 'presentAlert').mockImplementation(alert);
  vi.spyOn(dialogs, 'presentFinalResult').mockResolvedValue();
  vi.spyOn(TestBed.inject(ModalPages), 'open').mockResolvedValue({ couponName: 'TEN' });
}

const pricing = () => ({ uid, isRetailer: false, RFQFeature: false, at: new Date(), timeZone: TIME_ZONE });
const readProduct = async (id: string) => (await app.documents.read(`products/${id}`))!;
const findItem = async (id: string) => createCartItem(await readProduct(id), {}, pricing());
const findSubscription = async () => {
  const plan = createPlan({ type: 'daily', length: 5, qtyPerDay: 1 });
  const settings = await app.documents.read('settings/subscription');
  return createSubscriptionItem(await readProduct('farm-milk-full-cream'), plan, settings, pricing());
};
const findMembership = async () => {
  const settings = (await app.documents.read('features/membership'))!;
  return createMembershipItem(settings, settings.plans[0]!, 'en');
};
const addToCart = async (id: string) => TestBed.inject(CartService).addProductToCart(await findItem(id));

const find = <E extends HTMLElement>(selector: string) =>
  fixture.nativeElement.querySelector(selector) as E | null;
const placeOrderButton = () => find<HTMLIonButtonElement>('ion-footer ion-button')!;

/** The page stays open below the pages that the customer opens from it. */
async function enter(): Promise<void> {
  fixture.nativeElement.dispatchEvent(new Event('ionViewWillEnter'));
  await fixture.componentInstance.ionViewWillEnter();
  await isReady();
}
const isReady = () => vi.waitFor(() => expect(placeOrderButton()?.disabled).toBe(false));

async function open(): Promise<void> {
  fixture = TestBed.createComponent(OrderSummaryPage);
  fixture.autoDetectChanges();
  await enter();
}

async function checkOutCart(): Promise<void> {
  await TestBed.inject(CheckoutLauncher).checkOutCart(TestBed.inject(CartService).products()!);
  await open();
}

async function buyNow(id: string): Promise<void> {
  await TestBed.inject(CheckoutLauncher).buyNow(await findItem(id));
  await open();
}

async function change(selector: string, value: unknown, event = 'ionChange'): Promise<void> {
  find(selector)!.dispatchEvent(new CustomEvent(event, { detail: { value } }));
  await fixture.whenStable();
  await isReady();
}
const method = 'app-delivery-choice > ion-segment';

/** Goes on to the payment, and returns the order that is to be paid. */
async function placeOrder(): Promise<OrderAwaitingPayment> {
  navigateForward.mockClear();
  placeOrderButton().click();
  await vi.waitFor(() =>
    expect(navigateForward).toHaveBeenLastCalledWith('auto-confirm-payment', expect.anything()),
  );
  return navigateForward.mock.lastCall![1]!.state.orderData;
}

async function payInCash(order: OrderAwaitingPayment): Promise<Order> {
  const terms = calculateTerms(order, { ...noShares, isPartial: false }, withDefaults('payment/info'));
  const toPay = { ...order, ...terms };
  await app.request('order:ac_modeSetToCashSuccess', 'order:ac_payWithCash', toPay);
  return (await app.documents.read(`orders/${toPay.orderDocId!}`))!;
}

/** Picks another address on the address page. */
async function deliverTo(fields: Partial<Address>): Promise<void> {
  const home = (await TestBed.inject(LocalStore).get('userDefaultAddress'))!;
  const office = { ...home, id: 'office', defaultAddress: false, ...fields };
  await backend.put(`users/${uid}/addresses/office`, office);
  TestBed.inject(CheckoutChoices).update({ address: office });
}

const detours: [string, () => Promise<void>][] = [
  [
    'the payment page',
    async () => {
      await placeOrder();
      await enter();
    },
  ],
  [
    'the address page',
    async () => {
      await deliverTo({});
      await enter();
    },
  ],
  ['the cart', returnFromCart],
  [
    'an order of something else',
    async () => {
      fixture.destroy();
      await buyNow('farm-milk-full-cream');
      await change('ion-textarea', 'Cold', 'ionInput');
      await payInCash(await placeOrder());
      fixture.destroy();
      await checkOutCart();
    },
  ],
  [
    'a reload',
    async () => {
      fixture.destroy();
      TestBed.resetTestingModule();
      start();
      await app.next('auth:roleOnAuthState');
      await open();
    },
  ],
];

const withNote = (commentMsg: string): unknown =>
  expect.arrayContaining([expect.objectContaining({ commentMsg })]);
async function returnFromCart(): Promise<void> {
  fixture.destroy();
  await addToCart('farm-milk-full-cream');
  await checkOutCart();
}

const evening = { start: '04:00 PM', end: '07:00 PM' };
const chooseEvening = async () => {
  await change('app-delivery-slot ion-segment', 1);
  await change('app-delivery-slot ion-segment:last-of-type', 1);
};

const choices: [string, () => Promise<void>, object][] = [
  [
    'another address',
    async () => {
      await deliverTo({});
      await enter();
    },
    { address: { id: 'office' } },
  ],
  [
    'a pickup and a coupon',
    async () => {
      await change(method, 'pickup');
      find('app-coupon-choice button')!.click();
      await vi.waitFor(() => expect(find('app-coupon-choice')!.textContent).toContain('applied'));
    },
    { storePickupObj: { charges: 0 }, couponName: 'TEN', couponDiscount: 10, scheduledDate: '' },
  ],
  [
    'an option and a note',
    async () => {
      await change('app-delivery-choice ion-select', 'Express');
      await change('ion-textarea', 'Ripe ones', 'ionInput');
    },
    { deliveryOption: 'Express', delivery: 90, products: withNote('Ripe ones') },
  ],
  [
    'instant delivery and a tax number',
    async () => {
      await change(method, 'instant');
      await change('ion-content > ion-card > ion-card-content > ion-segment', 'business');
      await change('ion-input', '32ABCDE1234F1Z5', 'ionInput');
    },
    { instantDelivery: { selected: true, time: '24 hrs' }, customerGstNo: '32ABCDE1234F1Z5' },
  ],
  [
    'a day and a time',
    chooseEvening,
    { scheduledDate: addDays(monday('12:00'), 2, TIME_ZONE), scheduledTime: evening },
  ],
];

it.each(
  choices.flatMap(([name, choose, expected]) =>
    detours.map(detour => [name, ...detour, choose, expected] as const),
  ),
)('keeps %s over %s', async (_, __, makeDetour, choose, expected) => {
  await choose();
  await makeDetour();
  expect(await payInCash(await placeOrder())).toMatchObject(expected);
  expect(alert).not.toHaveBeenCalled();
});

it.each<[string, () => Promise<void>, () => Promise<CartItem>]>([
  ['a pickup to a subscription', () => change(method, 'pickup'), findSubscription],
  ['a day and a time to a subscription', chooseEvening, findSubscription],
  ['an option to a membership', () => change('app-delivery-choice ion-select', 'Express'), findMembership],
])('does not apply %s, for which it is not offered', async (_, choose, findLine) => {
  await choose();
  fixture.destroy();
  const cart = TestBed.inject(CartService);
  await cart.resetCart();
  await cart.addProductToCart(await findLine());
  await checkOutCart();
  const { storePickupObj, scheduledDate, deliveryOption } = await placeOrder();
  expect([storePickupObj, scheduledDate, deliveryOption]).toEqual([{}, '', '']);
});

it('keeps a pickup if the only item in the cart is replaced by another', async () => {
  await change(method, 'pickup');
  fixture.destroy();
  await TestBed.inject(CartService).resetCart();
  await addToCart('farm-milk-full-cream');
  await checkOutCart();
  expect(find<HTMLIonSegmentElement>(method)!.value).toBe('pickup');
});

it('keeps a pickup while a quotation to another address is requested for an item in the cart', async () => {
  await change(method, 'pickup');
  fixture.destroy();
  const cart = TestBed.inject(CartService);
  const [bread] = cart.products()!;
  await cart.addProductToCart({ ...(await findItem('wedding-flowers')), orderType: 'quotation', price: 0 });
  await TestBed.inject(CheckoutLauncher).checkOutCart(cart.products()!.filter(line => line !== bread));
  const quotation = TestBed.createComponent(QuotationCheckoutPage);
  await quotation.componentInstance.ionViewWillEnter();
  await deliverTo({ address: 'Infopark Road' });
  await quotation.componentInstance.ionViewWillEnter();
  quotation.detectChanges();
  expect(quotation.nativeElement.textContent).toContain('Infopark Road');
  quotation.nativeElement.querySelector('ion-footer ion-button').click();
  await vi.waitFor(() => expect(cart.products()).toHaveLength(1));
  await checkOutCart();
  expect(find<HTMLIonSegmentElement>(method)!.value).toBe('pickup');
  expect(find('app-address-choice')!.textContent).toContain('Princess Street');
});

it('keeps pictures over the cart, although they are too large to be stored', async () => {
  const picker = vi.spyOn(TestBed.inject(ImagePicker), 'imageActionSheet');
  picker.mockImplementation(async onChosen => onChosen(['data:image/png;base64,']));
  find('app-ordered-lines ion-button')!.click();
  await returnFromCart();
  expect(find('app-ordered-lines app-image-attachments')).toBeTruthy();
  expect(JSON.stringify(localStorage)).not.toContain('data:image');
});

it.each<[string, () => Promise<void>, () => Promise<void>, string]>([
  [
    'an option that the new address lacks',
    () => change('app-delivery-choice ion-select', 'Express'),
    () => deliverTo({ pincode: '110001' }),
    'ORDER_SUMMARY.delivery_type_not_available',
  ],
  [
    'instant delivery after the last delivery time',
    () => change(method, 'instant'),
    async () => {
      backend.setClock(monday('19:01'));
      TestBed.inject(ServerClock).synchronize(monday('19:01').getTime());
    },
    'ORDER_SUMMARY.delivery_type_not_available',
  ],
  [
    'a pickup that the shop has switched off',
    () => change(method, 'pickup'),
    () => backend.change('features/delivery', { isStorePickup: false }),
    'ORDER_SUMMARY.delivery_type_not_available',
  ],
  [
    'a time that others have filled',
    chooseEvening,
    async () => {
      const day = slotsDocumentId(addDays(monday('12:00'), 2, TIME_ZONE), TIME_ZONE);
      const slots = [{ ...evening, active: true, orderLimit: 1, orderCreated: 1 }];
      await backend.put(`features/delivery/manageSlots/${day}`, { slots });
    },
    'ORDER_SERVICE.delivery_time_taken',
  ],
])('names %s before the customer pays', async (_, choose, makeUnavailable, message) => {
  await choose();
  await makeUnavailable();
  await enter();
  await vi.waitFor(() => expect(find('app-delivery-choice app-field-error')!.textContent).toBe(message));
  placeOrderButton().click();
  await vi.waitFor(() => expect(alert).toHaveBeenCalledWith(message, undefined, 'warning'));
  expect(navigateForward).not.toHaveBeenCalledWith('auto-confirm-payment', expect.anything());
  const order = await payInCash(await placeOrder());
  expect(order).toMatchObject({
    storePickupObj: {},
    instantDelivery: { selected: false },
    scheduledTime: '',
  });
  expect(order).not.toHaveProperty('deliveryOption');
});

it('says why an instant delivery cannot be ordered a minute too late, and goes back to the choices', async () => {
  await change(method, 'instant');
  const order = await placeOrder();
  backend.setClock(monday('19:00'));
  void payInCash(order).catch(() => {});
  await vi.waitFor(() => expect(navigateBack).toHaveBeenCalledWith('order-summary'));
  expect(alert).toHaveBeenLastCalledWith('ORDER_SERVICE.delivery_time_taken', undefined, 'warning');
});

/** Each buys the same bread with "buy now", whose line has no id. */
it.each<[string, () => Promise<string | void>, string]>([
  [
    'stay when the customer comes back from the checkout of another product',
    async () => {
      fixture.destroy();
      await buyNow('farm-milk-full-cream');
      await change(method, 'instant');
    },
    'pickup',
  ],
  ['end with the order', async () => void (await payInCash(await placeOrder())), 'delivery'],
  ['do not pass to another product', async () => 'farm-milk-full-cream', 'delivery'],
  [
    'end 24 hours after the last change',
    async () =>
      TestBed.inject(ServerClock).synchronize(monday('10:00').getTime() + 24 * 60 * 60_000 + 60_000),
    'delivery',
  ],
  [
    'do not pass to the next user of the device',
    async () => {
      await app.request('auth:logoutSuccess', 'auth:logout');
      await app.signIn('+911000000006');
    },
    'delivery',
  ],
])('choices %s', async (_, act, expected) => {
  fixture.destroy();
  await buyNow('baguette');
  await change(method, 'pickup');
  const next = (await act()) || 'baguette';
  fixture.destroy();
  await buyNow(next);
  expect(find<HTMLIonSegmentElement>(method)!.value).toBe(expected);
  expect(find('app-delivery-choice app-field-error')!.textContent).toBe('');
});
