/*
 * Holds the steps that lead to the screens of administrators, delivery agents and vendors, in one
 * table for each role. Most entries come from helpers that take a list, tab or label and return
 * the steps, which run only when `testScreens` calls them with a `Visitor`. The tests of a file
 * share one backend and one page per user, so a visit that alters data goes through
 * `visitor.change`.
 */
import type { Order } from '#domain/order/order';
import { PICK_DROP_ORDERS, type PickDropOrder } from '#domain/pick-drop/pick-drop-order';
import type { Product } from '#domain/product/product';
import { demoUsers } from '#backend/demo/users';
import type { Visits } from './test-screens.ts';
import type { Visitor } from './visitor.ts';

const { shopper } = demoUsers;

const isConfirmed = (order: Order) => order.userId === shopper.uid && order.status === 'Confirmed';

/** Opens the editor of a list's first row. */
const editFirstRow = (list: string) => async (visitor: Visitor) => {
  // The row is chosen by position, not by content, so the demo data must hold at least one record
  // for the list. Visits that need a certain record select it by its text, as `coupon-code-modal`
  // does.
  await visitor.open(list);
  await visitor.click(visitor.page.locator('app-resource-row').first());
};

/**
 * The tab has to be opened before the button on it can be tapped. Without `button` the steps end
 * on the tab, which is enough for `new-product` and lets `select-filters` continue with a click of
 * its own.
 */
const inProductEditor = (tab: string, button?: string) => async (visitor: Visitor) => {
  await visitor.open('new-product', { productId: 'country-eggs' });
  await visitor.openTab(tab);
  if (button) await visitor.tap(button);
};

/**
 * Works on the record of the demo shopper, while the page itself is signed in as the
 * administrator.
 */
const onCustomer = (tab: string, button?: string) => async (visitor: Visitor) => {
  await visitor.open('admin-allusers-details', { uid: shopper.uid });
  await visitor.openTab(tab);
  if (button) await visitor.tap(button);
};

export const adminVisits: Visits = {
  'add-brand': editFirstRow('all-brands'),
  'add-cashback': async visitor => {
    await visitor.open('wallet-settings');
    await visitor.openTab('WALLET_SETTINGS.cashbacks');
    await visitor.tap('SHARED.add_new');
  },
  'add-coupon-codes': editFirstRow('coupon-codes'),
  'add-filter': editFirstRow('all-filters'),
  'add-money': onCustomer('ADMIN_ALLUSERS_DETAILS.wallet', 'ADMIN_ALLUSERS_DETAILS.add_money'),
  'add-region': editFirstRow('all-regions'),
  'add-subcategories': async visitor => {
    // The page receives the whole subcategory record along with the category's ID, so the record
    // is fetched before the page opens.
    const subcategoryData = await visitor.find('categories/fruit/subcategories');
    await visitor.open('add-subcategories', { categoryId: 'fruit', subcategoryData });
  },
  'add-vendor': editFirstRow('all-vendors'),
  'admin-allusers-details': onCustomer('ADMIN_ALLUSERS_DETAILS.orders'),
  'admin-chat': visitor => visitor.open('admin-chat', { userId: shopper.uid }),
  'admin-products-options': async visitor => {
    const { id } = await visitor.find<Product>('products', ({ prodName }) => prodName === 'Umbrella');
    await visitor.open('admin-products-options', { pid: id });
  },
  'banner-linking-modal': async visitor => {
    // `editFirstRow` returns a function, so it is called a second time with the visitor. Without
    // that second call nothing would open, and the tap would happen on whatever page was there
    // before.
    await editFirstRow('admin-banners')(visitor);
    await visitor.tap('BANNER_SETTINGS.product');
  },
  'banner-settings': editFirstRow('admin-banners'),
  'best-sellers-modal': async visitor => {
    await visitor.open('admin-best-sellers');
    await visitor.tap('SHARED.add_new');
  },
  categories: editFirstRow('admin-categories'),
  'charge-user': onCustomer('ADMIN_ALLUSERS_DETAILS.wallet', 'ADMIN_ALLUSERS_DETAILS.charge_user'),
  'colors-modal': inProductEditor('NEW_PRODUCT.details', 'NEW_PRODUCT.select_color'),
  'coupon-code-modal': async visitor => {
    await visitor.open('coupon-codes');
    // Picks the coupon by its code, because the steps below need one whose editor has a tab for
    // products.
    await visitor.click(visitor.page.locator('app-resource-row', { hasText: 'MANGO20' }));
    await visitor.openTab('ADD_COUPON_CODES.products');
    await visitor.tap('SHARED.add_new', 'app-coupon-products');
  },
  'create-service': editFirstRow('all-services'),
  'edit-order': async visitor => {
    await visitor.openOrder('order-details', isConfirmed);
    await visitor.tap('SHARED.edit_order');
  },
  'feedback-details': async visitor => {
    await visitor.open('all-feedbacks');
    await visitor.click(visitor.page.locator('app-all-feedbacks .bare-button').first());
  },
  'new-product': inProductEditor('NEW_PRODUCT.basic'),
  'offer-create': editFirstRow('offer-settings'),
  'order-details': visitor => visitor.openOrder('order-details', isConfirmed),
  'request-complete': async visitor => {
    await visitor.open('service-requests');
    await visitor.tap('SERVICE_REQUESTS.view_details');
  },
  'return-items': async visitor => {
    // An order with a single product does not qualify: with one product `length > 1` is false,
    // with two it is true.
    const isDelivered = ({ status, products }: Order) => status === 'Delivered' && products.length > 1;
    await visitor.openOrder('order-details', isDelivered);
    await visitor.tap('SHARED.returned');
  },
  'select-categories': async visitor => {
    await editFirstRow('all-filters')(visitor);
    await visitor.click(visitor.page.locator('app-links-field button').first());
  },
  'select-filters': async visitor => {
    await inProductEditor('NEW_PRODUCT.details')(visitor);
    await visitor.click('app-product-details-form .choice:has([name=options-outline])');
  },
  'templates-modal': inProductEditor('NEW_PRODUCT.basic', 'NEW_PRODUCT.import_template'),
};

/**
 * Both screens are entries of the same options menu on the orders tab, so the menu has to be
 * opened before `key` can be tapped.
 */
const chooseOption = (key: string) => async (visitor: Visitor) => {
  await visitor.open('tabs/tabs/delivery-orders');
  await visitor.tap('ADMIN_CHAT.options');
  await visitor.tap(key);
};

const openDelivery = (visitor: Visitor) =>
  visitor.openOrder('delivery-order-details', ({ deliveryStatus }) => deliveryStatus === 'inProgress');

export const deliveryVisits: Visits = {
  'delivery-arrange-orders': chooseOption('DELIVERY_ARRANGE_ORDERS.header_text'),
  'delivery-labels': chooseOption('DELIVERY_LABELS.header_text'),
  'delivery-navigation': async visitor => {
    await openDelivery(visitor);
    await visitor.tap('DELIVERY_ORDER_DETAILS.continue_navigation');
  },
  'delivery-order-details': openDelivery,
  'pickup-navigation': async visitor => {
    // Starting the pickup alters the job, and the backend is shared with the other tests of the
    // file. The job is therefore registered for restoring before the tap, not after it.
    const { id } = await visitor.find<PickDropOrder>(PICK_DROP_ORDERS, ({ status }) => status === 'pending');
    await visitor.change(`${PICK_DROP_ORDERS}/${id}`, {}); // restores the job after the visit
    await visitor.open('pickup-orders');
    await visitor.tap('PICKUP_ORDERS.start_pickup');
  },
};

export const vendorVisits: Visits = {
  'vendor-order-details': async visitor => {
    await visitor.open('tabs/tabs/vendor-orders');
    await visitor.tap('USER_ORDER_HISTORY.view_order');
  },
};
