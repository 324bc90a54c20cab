import type { Product } from '#domain/product/product';
import { mayUse, type Caller } from '../caller.ts';
import type { Rules } from './rules.ts';

/** Shoppers see what is on offer, and of deals for chosen people only their own. */
interface View {
  sees: 'everything' | 'offered';
  uid: string;
}

const pagesWithProducts = ['admin-products', 'dashboard', 'admin-categories'];

export const worksOnProducts = (caller: Caller) => pagesWithProducts.some(page => mayUse(caller, page));

/** products/{id} */
export const productsRules = {
  view: caller =>
    worksOnProducts(caller) ? { sees: 'everything', uid: '' } : { sees: 'offered', uid: caller.uid },
  // Wishlists, carts and links ask by id, also for what is not on offer any more.
  scope: ({ sees, uid }, { where = [] }) => {
    const isNamed = where.some(([field]) => field === '$id');
    const isOwn = where.some(([field, , value]) => field === 'vendorId' && value === uid);
    return sees === 'everything' || isNamed || isOwn ? [] : [['status', '==', true]];
  },
  show: (product, { sees, uid }) =>
    sees === 'everything' || (uid && product.vendorId === uid) ? product : forShoppers(product, uid),
  hidden: ({ sees }) => (sees === 'everything' ? [] : ['purchasePrice', 'priceList', 'deal']),
} satisfies Rules<Product, View>;

/** Lists that somebody has put together keep a copy of each product in `data`. */
export const productCopiesRules = {
  view: productsRules.view,
  show: (copy, { sees, uid }) =>
    sees === 'everything' ? copy : { ...copy, data: forShoppers(copy.data, uid) },
  hidden: ({ sees }) => (sees === 'everything' ? [] : ['data']),
} satisfies Rules<{ data: Product }, View>;

/** Without what the shop paid, and without other people's ids. */
export function forShoppers<P extends Partial<Product>>(product: P, uid = ''): P {
  const { purchasePrice: _, ...shown } = product;
  return {
    ...shown,
    ...(product.priceList && {
      priceList: product.priceList.map(({ purchasePrice: _, ...entry }) => entry),
    }),
    ...(product.deal?.specificUsers && { deal: dealFor(product.deal, uid) }),
  } as P;
}

/** Never an empty list of people: it would open the deal to everybody. */
function dealFor(deal: NonNullable<Product['deal']>, uid: string): Product['deal'] {
  const { active, users = [] } = deal.specificUsers!;
  if (!users.length) return deal;
  const own = users.filter(({ id }) => uid && id === uid);
  return { ...deal, specificUsers: { active, users: own.length ? own : [{ discount: 0 }] } };
}
