import type { Product } from '#domain/product/product';
import type { Vendor } from '#domain/vendor/vendor';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import type { Transaction } from '#backend/engine/store/transaction';
import { changesAreValid, preserveFields, type FieldValidators } from '#backend/engine/access/field-rules';
import {
  isAmount,
  isDigits,
  isBoolean,
  listOf,
  isDate,
  isNumber,
  nullable,
  isPercent,
  isObject,
  objectWith,
  isRichText,
  isText,
} from '#backend/engine/access/validators';
import { resolveImage } from './resolve-image.ts';
import { filtersById, type Rules } from '#backend/engine/access/rules';

/** Shoppers see what is on offer, and of deals for chosen people only their own. */
interface View {
  sees: 'everything' | 'offered';
  uid: string;
}

const pagesWithProducts = ['admin-products', 'dashboard', 'admin-categories'];

export const canManageProducts = (caller: Caller) =>
  pagesWithProducts.some(page => hasPermission(caller, page));

/** Vendors do for their own products, and managers may look at those of an order. */
export const canOpenProductEditor = ({ role }: Caller) => ['admin', 'manager', 'vendor'].includes(role);

export const isProductVendor = ({ role, uid }: Caller, { vendorId }: Pick<Product, 'vendorId'>) =>
  role === 'vendor' && vendorId === uid;

/** Also decides who may add pictures. */
export const canEditProduct = (caller: Caller, product: Pick<Product, 'vendorId'>) =>
  canManageProducts(caller) || isProductVendor(caller, product);

const reading = {
  view: caller =>
    canManageProducts(caller) ? { sees: 'everything', uid: '' } : { sees: 'offered', uid: caller.uid },
  project: (product, { sees, uid }) =>
    sees === 'everything' || (uid && product.vendorId === uid) ? product : toPublicProduct(product, uid),
  hiddenFields: ({ sees }) => (sees === 'everything' ? [] : ['purchasePrice', 'priceList', 'deal']),
} satisfies Rules<Product, View>;

const changing = {
  update: (caller, change) => {
    const { before, after } = change;
    if (!canEditProduct(caller, before)) return false;
    preserveFields(change, ownedByTheShop);
    keepPictures(change);
    keepChosenPeople(change);
    if (isProductVendor(caller, before)) {
      preserveFields(change, ['vendorId', 'sortedAt']);
      if (after.status && !before.status && !before.approved) return false;
    }
    return changesAreValid(change, forms);
  },
  delete: (caller, { before }) => hasPermission(caller, 'admin-products') || isProductVendor(caller, before),
} satisfies Rules<Product, View>;

/** products/{id} */
export const productsRules = {
  ...reading,
  // Wishlists, carts and links ask by id, also for what is not on offer any more.
  scope: ({ sees, uid }, query) => {
    const isOwn = query.where?.some(
      ([field, by, id]) => field === 'vendorId' && by === '==' && id && id === uid,
    );
    return sees === 'everything' || filtersById(query) || isOwn ? [] : [['status', '==', true]];
  },
  create: async (caller, change, tx) => {
    const { after } = change;
    if (!hasPermission(caller, 'admin-products') && !isProductVendor(caller, after)) return false;
    preserveFields(change, ownedByTheShop);
    keepPictures(change);
    keepChosenPeople(change);
    after.createdAt = tx.now;
    if (isProductVendor(caller, after)) {
      after.approved = await needsNoApproval(caller, tx);
      after.status = after.approved && after.status !== false;
    }
    return changesAreValid(change, { ...forms, createdAt: isDate, approved: isBoolean });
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

const forms: FieldValidators<Product> = {
  prodName: isText,
  nameToSearch: isText,
  prodDesc: isRichText,
  searchKeywords: listOf(isText),
  productCode: isText,
  hsnCode: isText,
  barcodeNo: isText,
  barcode: isText,
  prodPrice: nullable(isAmount),
  discountedPrice: isAmount,
  discount: isNumber,
  purchasePrice: nullable(isAmount),
  gst: nullable(isPercent),
  retailDiscount: nullable(isPercent),
  isPriceList: isBoolean,
  variantType: isText,
  priceList: listOf(
    objectWith({
      weight: isText,
      price: isAmount,
      discountedPrice: nullable(isAmount),
      totalQuantity: isDigits,
    }),
  ),
  productQty: isDigits,
  stopWhenNoQty: isBoolean,
  minQty: nullable(isAmount),
  maxQty: nullable(isAmount),
  shippingWeight: nullable(isAmount),
  coverPic: isObject,
  images: listOf(isObject),
  color: isObject,
  categories: listOf(isText),
  brands: listOf(isText),
  filters: isObject,
  vendorId: isText,
  status: isBoolean,
  subscription: objectWith({
    dailyDiscount: nullable(isPercent),
    weeklyDiscount: nullable(isPercent),
    monthlyDiscount: nullable(isPercent),
  }),
  deal: objectWith({ discount: isPercent }),
  updatedAt: isDate,
  sortedAt: isDate,
};

/** Of the pictures an editor drops some, or puts them in another order. */
function keepPictures({ before, after }: Created<Product> | Updated<Product>): void {
  const stored = before?.images ?? [];
  if (after.images)
    after.images = [after.images].flat().flatMap(given => stored.find(({ url }) => url === given?.url) ?? []);
  if (after.coverPic)
    after.coverPic = resolveImage([before?.coverPic, ...stored], after.coverPic) as Product['coverPic'];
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
  project: (copy, { sees, uid }) =>
    sees === 'everything' ? copy : { ...copy, data: toPublicProduct(copy.data, uid) },
  hiddenFields: ({ sees }) => (sees === 'everything' ? [] : ['data']),
} satisfies Rules<{ data: Product }, View>;

/** Without what the shop paid, and without other people's ids. */
export function toPublicProduct<P extends Partial<Product>>(product: P, uid = ''): P {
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
