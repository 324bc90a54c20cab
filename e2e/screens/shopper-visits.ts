/*
 * Holds the steps, and where needed the user, that lead to shopper screens which depend on a
 * record, a setting or a few taps. Small helpers find a demo record with a predicate, open a page
 * with it and tap on from there, and the table at the end combines them by route path.
 * `testScreens` looks up the entry for a route, runs its steps on a `Visitor` and then waits for
 * the screen's element. Settings and cart items are written through `visitor.change` before the
 * page that needs them opens.
 */
import type { Order } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import { createCartItem } from '#domain/cart/create-cart-item';
import { demoPricing } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import type { Visits } from './test-screens.ts';
import { label, type Visitor } from './visitor.ts';

const { shopper, vendor, shopperWithLongName: reseller } = demoUsers;

/**
 * Status alone does not decide: an order with an `orderType` is left out, even if its owner and
 * status match.
 */
const ownOrder = (status: Order['status']) => (order: Order) =>
  order.userId === shopper.uid && order.status === status && !order.orderType;
/**
 * Matches orders of the reseller, not of the default shopper, so a visit that uses it has to set
 * `as: 'shopperWithLongName'`.
 */
const isUnpaid = (order: Order) =>
  order.userId === reseller.uid && order.status === 'Pending' && order.autoConfirmOrder;

/**
 * `matches` may return anything, because only its truthiness counts. This lets a predicate end in
 * an optional field such as `subscription?.isAllowed`, which can be undefined.
 */
async function openProduct(visitor: Visitor, matches: (product: Product) => unknown): Promise<void> {
  await visitor.open('product-details', { productId: (await visitor.find('products', matches)).id });
}
const named = (name: string) => (product: Product) => product.prodName === name;

/**
 * Writes the cart item straight to the backend, under the product's ID, instead of going through
 * the product page. The path contains the shopper's ID, so the visit must run as the default user.
 * As an entry of the table it is called with the visitor alone and falls back to the mango pickle.
 */
async function openCart(visitor: Visitor, productName = 'Mango pickle'): Promise<void> {
  const product = await visitor.find('products', named(productName));
  const item = createCartItem(product, { quantity: 2 }, demoPricing(shopper.uid));
  await visitor.change(`users/${shopper.uid}/cart/${product.id}`, item);
  await visitor.open('user-cart');
}

/**
 * Returns only when the footer shows an amount, so that the visits which build on it do not tap on
 * a summary that is still loading.
 */
async function openSummary(visitor: Visitor): Promise<void> {
  await openCart(visitor);
  await visitor.tap('USER_CART.checkout');
  await visitor.page.locator('app-order-summary ion-footer .amount').waitFor();
}

/** Chooses a payment mode for an unpaid order. */
const payWith = (mode: string): Visits[string] => ({
  as: 'shopperWithLongName',
  showsSpinner: mode === 'Paytm' || undefined,
  // The text filter matches any row that contains the mode, hence `first`; the alert that follows
  // must be answered to get on. For 'Paytm', `showsSpinner` above is true, and `testScreens`
  // ignores defects that mention a spinner. For 'PayPal', `false || undefined` gives undefined, as
  // the type allows no false.
  async steps(visitor) {
    await visitor.openOrder('order-payment', isUnpaid);
    await visitor.click(visitor.page.locator('app-payment-form ion-item', { hasText: mode }).first());
    await visitor.click('ion-alert button');
  },
});

/**
 * Returns the steps without running them, so it can stand in the table as an entry. Steps that go
 * further call the result themselves, as `cancelled-reason` does.
 */
const tapOnOrder = (status: Order['status'], key: string) => async (visitor: Visitor) => {
  await visitor.openOrder('user-order-details', ownOrder(status));
  await visitor.tap(key);
};

const tapOnPage = (path: string, key: string) => async (visitor: Visitor) => {
  await visitor.open(path);
  await visitor.tap(key);
};

async function openSubscriptionForm(visitor: Visitor): Promise<void> {
  await openProduct(visitor, named('Milk bread'));
  await visitor.click('app-subscription-offer ion-item');
}

const openList = (visitor: Visitor) => visitor.open('shop', { categoryId: 'vegetables' });

/**
 * Each key must equal the route's path in the route table, parameters included, as in
 * `order-summary/:gateway`. A route without an entry is opened by its URL as the default user, and
 * so is one whose key is misspelled, without a warning. A plain function also runs as the default
 * user; an object can name another one.
 */
export const shopperVisits: Visits = {
  'all-ratings': async visitor => {
    // A product without ratings counts as 0 and is passed over; one with exactly 3 is too, since 3
    // > 3 is false.
    await openProduct(visitor, ({ rating }) => (rating?.totalRatings ?? 0) > 3);
    await visitor.click('app-product-ratings ion-item');
  },
  'apply-coupons': async visitor => {
    await openSummary(visitor);
    await visitor.tap('ORDER_SUMMARY.apply_coupon');
  },
  'appointment-schedules': async visitor => {
    await openProduct(visitor, named('Fitting with our tailor'));
    await visitor.tap('PRODUCT_DETAILS.book_now');
  },
  'auto-confirm-payment': async visitor => {
    await openSummary(visitor);
    await visitor.click('app-order-summary ion-footer ion-button');
  },
  'buynow-pricelist-modal': async visitor => {
    await openProduct(visitor, ({ isPriceList, subscription }) => isPriceList && subscription?.isAllowed);
    await visitor.click('app-subscription-offer ion-item');
  },
  'cancelled-reason': async visitor => {
    // The first tap only brings up an alert. Its button has to be clicked before the screen for
    // the reason opens.
    await tapOnOrder('Pending', 'USER_ORDER_DETAILS.cancel_order')(visitor);
    await visitor.click('ion-alert button');
  },
  'codepush-app-update': {
    as: 'guest',
    showsSpinner: true,
    steps: visitor => visitor.open('codepush-app-update'),
  },
  'create-subscription': openSubscriptionForm,
  'custom-page': visitor => visitor.open('custom-page?values=["from-the-hills"]'),
  'custom-payment-option': payWith('Bank transfer'),
  home: { as: 'guest', steps: visitor => visitor.open('profile') },
  'image-modal': async visitor => {
    await openProduct(visitor, named('Mango pickle'));
    await visitor.click(visitor.page.locator('app-product-details ion-content img').first());
  },
  'location-map': {
    as: 'shopperWithLongName',
    async steps(visitor) {
      await visitor.openOrder('user-order-details', ({ deliveryStatus }) => deliveryStatus === 'inProgress');
      await visitor.tap('USER_ORDER_DETAILS.track_order');
    },
  },
  map: tapOnPage('new-address', 'NEW_ADDRESS.pick_address'),
  'order-chat': tapOnOrder('Confirmed', 'TABS.chat'),
  'order-payment': {
    as: 'shopperWithLongName',
    steps: visitor => visitor.openOrder('order-payment', isUnpaid),
  },
  'order-summary': openSummary,
  'order-summary/:gateway': async visitor => {
    // The cart is filled first, because this visit skips the checkout button and goes directly to
    // the URL, with `cashfree` in place of `:gateway`.
    await openCart(visitor);
    await visitor.open('order-summary/cashfree');
  },
  'payment-waiting': payWith('Paytm'),
  paypal: payWith('PayPal'),
  'pick-drop-map': async visitor => {
    await visitor.open('pick-and-drop');
    await visitor.click(visitor.page.locator('app-pick-and-drop ion-item').first());
  },
  'place-modal': {
    as: 'guest',
    async steps(visitor) {
      // Nothing is tapped here, because the modal is expected to appear by itself when the tabs
      // open. The setting therefore has to be changed first. The visits for `promo-popup` and
      // `region-modal` rely on the same order.
      await visitor.change('features/multiVendor', { vendorKmBased: true });
      await visitor.open('tabs');
    },
  },
  'policy-modal': async visitor => {
    await visitor.open('select-policy');
    await visitor.click('app-select-policy ion-item');
  },
  'price-slabs': async visitor => {
    await openProduct(visitor, named('Croissant'));
    await visitor.tap('PRODUCT_DETAILS.price_slab_btn');
  },
  'pricelist-modal': async visitor => {
    await visitor.open('search-items', { searchTxt: 'Country eggs' });
    await visitor.click(visitor.page.locator('app-product-card .pack').first());
  },
  'product-details': visitor => openProduct(visitor, named('Country eggs')),
  'promo-popup': async visitor => {
    await visitor.change('popups/launch', { active: true });
    await visitor.open('tabs');
  },
  'quotation-checkout': async visitor => {
    await openCart(visitor, 'Wedding flowers');
    await visitor.tap('USER_CART.checkout');
  },
  'rate-order': tapOnOrder('Delivered', 'USER_ORDER_DETAILS.write_review_btn'),
  'rate-product': async visitor => {
    await openProduct(visitor, named('Mango pickle'));
    await visitor.tap('PRODUCT_DETAILS.rate_product');
  },
  'region-modal': async visitor => {
    await visitor.change('features/multiRegion', { active: true });
    await visitor.open('tabs');
  },
  'request-details': async visitor => {
    await visitor.open('user-services');
    await visitor.click('ion-segment-button[value=requests]');
    await visitor.click('app-user-services .request');
  },
  'resale-order': {
    as: 'shopperWithLongName',
    async steps(visitor) {
      await visitor.openOrder('user-order-details', isUnpaid);
      await visitor.tap('USER_ORDER_DETAILS.add_reselling_details');
    },
  },
  'search-items': async visitor => {
    await visitor.open('search-items', { searchTxt: 'coconut' });
    // Waits for a result, so that the checks do not start on a list that is still empty.
    await visitor.page.locator('app-product-card').first().waitFor();
  },
  'select-address': visitor => visitor.open('select-address', { type: 'shipping' }),
  'service-response': async visitor =>
    visitor.open('service-response', { serviceData: await visitor.find('services') }),
  shop: openList,
  'shop-filters': async visitor => {
    await openList(visitor);
    await visitor.tap('SHOP.filter');
  },
  'shop-subcategories': visitor => visitor.open('shop-subcategories', { categoryId: 'fruit' }),
  sidemenu: async visitor => {
    await visitor.open('tabs');
    await visitor.click('ion-menu-button');
  },
  'states-modal': tapOnPage('new-address', 'NEW_ADDRESS.state'),
  stripe: payWith('Stripe'),
  'subscription-summary': async visitor => {
    await openSubscriptionForm(visitor);
    await visitor.tap('PRODUCT_DETAILS.buy_now', 'ion-modal');
    await visitor.tap('CREATE_SUBSCRIPTION.continue');
  },
  'tagged-items': visitor => visitor.open('tagged-items?type=products&values=["mango-pickle","mango-juice"]'),
  'terms-conditions': { as: 'vendor' },
  'upi-manual-payment': payWith(label('SHARED.upi_manual')),
  'user-cart': openCart,
  'user-order-details': visitor => visitor.openOrder('user-order-details', ownOrder('Confirmed')),
  'vendor-info': visitor => visitor.open('vendor-info', { vendorId: vendor.uid, vendorName: vendor.name }),
  'view-pdf': async visitor => {
    await visitor.openOrder('user-order-details', ownOrder('Delivered'));
    await visitor.click('app-order-invoice button');
  },
  'wallet-transactions-modal': tapOnPage('user-wallet', 'USER_WALLET.view_all_transactions'),
};
