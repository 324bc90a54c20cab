import type { Product } from '#domain/product/product';
import type { Vendor } from '#domain/vendor/vendor';
import { mayUse, type Caller } from '../caller.ts';
import type { Created, Updated } from '../change.ts';
import type { Transaction } from '../transaction.ts';
import { changesFit, keepStored, type Forms } from './fields.ts';
import {
  amount,
  digits,
  flag,
  listOf,
  moment,
  number,
  orNothing,
  percent,
  record,
  recordWith,
  richText,
  text,
} from './forms.ts';
import { pictureAmong } from './pictures.ts';
import { namesIds, type Rules } from './rules.ts';

/** Shoppers see what is on offer, and of deals for chosen people only their own. */
interface View {
  sees: 'everything' | 'offered';
  uid: string;
}

const pagesWithProducts = ['admin-products', 'dashboard', 'admin-categories'];

export const worksOnProducts = (caller: Caller) => pagesWithProducts.some(page => mayUse(caller, page));

/** Vendors do for their own products, and managers may look at those of an order. */
export const opensProductEditor = ({ role }: Caller) => ['admin', 'manager', 'vendor'].includes(role);

export const isSeller = ({ role, uid }: Caller, { vendorId }: Pick<Product, 'vendorId'>) =>
  role === 'vendor' && vendorId === uid;

/** Also decides who may add pictures. */
export const mayChange = (caller: Caller, product: Pick<Product, 'vendorId'>) =>
  worksOnProducts(caller) || isSeller(caller, product);

const reading = {
  view: caller =>
    worksOnProducts(caller) ? { sees: 'everything', uid: '' } : { sees: 'offered', uid: caller.uid },
  show: (product, { sees, uid }) =>
    sees === 'everything' || (uid && product.vendorId === uid) ? product : forShoppers(product, uid),
  hidden: ({ sees }) => (sees === 'everything' ? [] : ['purchasePrice', 'priceList', 'deal']),
} satisfies Rules<Product, View>;

const changing = {
  update: (caller, change) => {
    const { before, after } = change;
    if (!mayChange(caller, before)) return false;
    keepStored(change, ownedByTheShop);
    keepPictures(change);
    keepChosenPeople(change);
    if (isSeller(caller, before)) {
      keepStored(change, ['vendorId', 'sortedAt']);
      if (after.status && !before.status && !before.approved) return false;
    }
    return changesFit(change, forms);
  },
  delete: (caller, { before }) => mayUse(caller, 'admin-products') || isSeller(caller, before),
} satisfies Rules<Product, View>;

/** products/{id} */
export const productsRules = {
  ...reading,
  // Wishlists, carts and links ask by id, also for what is not on offer any more.
  scope: ({ sees, uid }, query) => {
    const isOwn = query.where?.some(
      ([field, by, id]) => field === 'vendorId' && by === '==' && id && id === uid,
    );
    return sees === 'everything' || namesIds(query) || isOwn ? [] : [['status', '==', true]];
  },
  create: async (caller, change, tx) => {
    const { after } = change;
    if (!mayUse(caller, 'admin-products') && !isSeller(caller, after)) return false;
    keepStored(change, ownedByTheShop);
    keepPictures(change);
    keepChosenPeople(change);
    after.createdAt = tx.now;
    if (isSeller(caller, after)) {
      after.approved = await needsNoApproval(caller, tx);
      after.status = after.approved && after.status !== false;
    }
    return changesFit(change, { ...forms, createdAt: moment, approved: flag });
  },
  ...changing,
} satisfies Rules<Product, View>;

/** products/{id}/options/{optionId}: the backend makes them, as copies of their product. */
export const optionsRules = { ...reading, ...changing } satisfies Rules<Product, View>;

/** Editors send back all that they have read, and meanwhile it may have changed. */
const ownedByTheShop = [
  'approved',
  'rating',
  'options',
  'dynamicLink',
  'vendorName',
  'inactiveByVendor',
  'createdAt',
  'gstExclusive',
  'extraCharges',
  'isCod',
  'priceSlabs',
  'variantGroups',
  'productType',
  'appointment',
  'ptype',
  'parentId',
] as const satisfies readonly (keyof Product)[];

const forms: Forms<Product> = {
  prodName: text,
  nameToSearch: text,
  prodDesc: richText,
  searchKeywords: listOf(text),
  productCode: text,
  hsnCode: text,
  barcodeNo: text,
  barcode: text,
  prodPrice: orNothing(amount),
  discountedPrice: amount,
  discount: number,
  purchasePrice: orNothing(amount),
  gst: orNothing(percent),
  retailDiscount: orNothing(percent),
  isPriceList: flag,
  variantType: text,
  priceList: listOf(
    recordWith({
      weight: text,
      price: amount,
      discountedPrice: orNothing(amount),
      totalQuantity: digits,
    }),
  ),
  productQty: digits,
  stopWhenNoQty: flag,
  minQty: orNothing(amount),
  maxQty: orNothing(amount),
  shippingWeight: orNothing(amount),
  coverPic: record,
  images: listOf(record),
  color: record,
  categories: listOf(text),
  brands: listOf(text),
  filters: record,
  vendorId: text,
  status: flag,
  subscription: recordWith({
    dailyDiscount: orNothing(percent),
    weeklyDiscount: orNothing(percent),
    monthlyDiscount: orNothing(percent),
  }),
  deal: recordWith({ discount: percent }),
  updatedAt: moment,
  sortedAt: moment,
};

/** Of the pictures an editor drops some, or puts them in another order. */
function keepPictures({ before, after }: Created<Product> | Updated<Product>): void {
  const stored = before?.images ?? [];
  if (after.images)
    after.images = [after.images].flat().flatMap(given => stored.find(({ url }) => url === given?.url) ?? []);
  if (after.coverPic)
    after.coverPic = pictureAmong([before?.coverPic, ...stored], after.coverPic) as Product['coverPic'];
}

/** The back office chooses who gets a deal of their own, and how much it is. */
function keepChosenPeople({ before, after }: Created<Product> | Updated<Product>): void {
  if (!after.deal) return;
  const { specificUsers: _, ...deal } = after.deal;
  const stored = before?.deal?.specificUsers;
  after.deal = { ...deal, ...(stored && { specificUsers: stored }) };
}

async function needsNoApproval({ uid }: Caller, tx: Transaction): Promise<boolean> {
  const vendor = await tx.read<Vendor>(`features/multiVendor/vendors/${uid}`);
  return vendor?.approveAllProducts === true;
}

/** Lists that somebody has put together keep a copy of each product in `data`. */
export const productCopiesRules = {
  view: productsRules.view,
  show: (copy, { sees, uid }) =>
    sees === 'everything' ? copy : { ...copy, data: forShoppers(copy.data, uid) },
  hidden: ({ sees }) => (sees === 'everything' ? [] : ['data']),
} satisfies Rules<{ data: Product }, View>;

/** Without what the shop paid, and without other people's ids. */
export function forShoppers<P extends Partial<Product>>(product: P, uid = ''): P {
  const { deal } = product;
  return { ...withoutCosts(product), ...(deal?.specificUsers && { deal: dealFor(deal, uid) }) };
}

export function withoutCosts<P extends Partial<Product>>(product: P): P {
  const { purchasePrice: _, ...shown } = product;
  const priceList = product.priceList?.map(({ purchasePrice: _, ...entry }) => entry);
  return { ...shown, ...(priceList && { priceList }) } as P;
}

/** Never an empty list of people: it would open the deal to everybody. */
function dealFor(deal: NonNullable<Product['deal']>, uid: string): Product['deal'] {
  const { active, users = [] } = deal.specificUsers!;
  if (!users.length) return deal;
  const own = users.filter(({ id }) => uid && id === uid);
  return { ...deal, specificUsers: { active, users: own.length ? own : [{ discount: 0 }] } };
}
