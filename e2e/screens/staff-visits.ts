import type { Order } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import { demoUsers } from '#backend/demo/users';
import type { Visits } from './test-screens.ts';
import type { Visitor } from './visitor.ts';

const { shopper } = demoUsers;

const isConfirmed = (order: Order) => order.userId === shopper.uid && order.status === 'Confirmed';

/** Opens the editor of a list's first row. */
const editFirstRow = (list: string) => async (visitor: Visitor) => {
  await visitor.open(list);
  await visitor.click(visitor.page.locator('app-resource-row').first());
};

const inProductEditor =
  (tab: string, button?: string) =>
  async (visitor: Visitor) => {
    await visitor.open('new-product', { productId: 'country-eggs' });
    await visitor.openTab(tab);
    if (button) await visitor.tap(button);
  };

const onCustomer =
  (tab: string, button?: string) =>
  async (visitor: Visitor) => {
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
  'add-filter': editFirstRow('all-filters'),
  'add-money': onCustomer('ADMIN_ALLUSERS_DETAILS.wallet', 'ADMIN_ALLUSERS_DETAILS.add_money'),
  'add-region': editFirstRow('all-regions'),
  'add-subcategories': async visitor => {
    const subcategoryData = await visitor.find('categories/fruit/subcategories');
    await visitor.open('add-subcategories', { categoryId: 'fruit', subcategoryData });
  },
  'admin-allusers-details': onCustomer('ADMIN_ALLUSERS_DETAILS.orders'),
  'admin-chat': visitor => visitor.open('admin-chat', { userId: shopper.uid }),
  'admin-products-options': async visitor => {
    const { id } = await visitor.find<Product>('products', ({ prodName }) => prodName === 'Umbrella');
    await visitor.open('admin-products-options', { pid: id });
  },
  categories: editFirstRow('admin-categories'),
  'charge-user': onCustomer('ADMIN_ALLUSERS_DETAILS.wallet', 'ADMIN_ALLUSERS_DETAILS.charge_user'),
  'colors-modal': inProductEditor('NEW_PRODUCT.details', 'NEW_PRODUCT.select_color'),
  'edit-order': async visitor => {
    await visitor.openOrder('order-details', isConfirmed);
    await visitor.tap('SHARED.edit_order');
  },
  'feedback-details': async visitor => {
    await visitor.open('all-feedbacks');
    await visitor.click(visitor.page.locator('app-all-feedbacks .bare-button').first());
  },
  'new-product': inProductEditor('NEW_PRODUCT.basic'),
  'order-details': visitor => visitor.openOrder('order-details', isConfirmed),
  'select-categories': async visitor => {
    await editFirstRow('all-filters')(visitor);
    await visitor.click(visitor.page.locator('app-links-field button').first());
  },
  'select-filters': inProductEditor('NEW_PRODUCT.details', 'NEW_PRODUCT.filters_added'),
  'templates-modal': inProductEditor('NEW_PRODUCT.basic', 'NEW_PRODUCT.import_template'),
};

export const deliveryVisits: Visits = {};

export const vendorVisits: Visits = {};
