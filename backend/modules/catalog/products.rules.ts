import { ApiError } from '#domain/cloud/api-error';
import { isAwaitingApproval } from '#domain/product/approval';
import { productEditingPermissions } from '#domain/user/manager-permissions';
import { listedProducts } from '#domain/product/listing';
import {
  MAX_PRICE_LIST_ENTRIES,
  MAX_SEARCH_KEYWORDS,
  type AppointmentPlan,
  type AppointmentSlot,
  type ExtraCharges,
  type PriceListEntry,
  type PriceSlab,
  type Product,
} from '#domain/product/product';
import type { Deal } from '#domain/product/deal';
import type { RatingSummary } from '#domain/rating/rating';
import { weekdays } from '#domain/time/weekdays';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import type { Transaction } from '#backend/engine/store/transaction';
import { changesAreValid, preserveFields, type AllFieldValidators } from '#backend/engine/access/field-rules';
import type { RecordShape } from '#backend/engine/access/record-shape';
import {
  isAmount,
  isDigits,
  isBoolean,
  listOf,
  isDate,
  isNumber,
  nullable,
  optional,
  isPercent,
  isObject,
  mapOf,
  objectOf,
  objectWith,
  oneOf,
  isRichText,
  isText,
} from '#backend/engine/access/validators';
import { completeVendorProduct } from './complete-vendor-product.ts';
import { isFilters, mergeFilters } from './merge-filters.ts';
import { mergeImages } from './merge-images.ts';
import { mergePriceList, takeLoadedEntries, updatePriceSummary } from './merge-price-list.ts';
import { keepFormerNames, renameEntries } from './renamed-entries.ts';
import { resolveImage } from './resolve-image.ts';
import { hasOnlyOwnImages, removeMedia } from './vendor-images.ts';
import { filtersById, type Rules } from '#backend/engine/access/rules';

/** Customers see active products, and only their own entry of a user-specific deal. */
interface View {
  access: 'all' | 'active';
  uid: string;
}

export const canManageProducts = (caller: Caller) => hasPermission(caller, ...productEditingPermissions);

/** Vendors open the editor for their own products, and managers may view the products of an order. */
export const canOpenProductEditor = ({ role }: Caller) => ['admin', 'manager', 'vendor'].includes(role);

export const isProductVendor = ({ role, uid }: Caller, { vendorId }: Pick<Product, 'vendorId'>) =>
  role === 'vendor' && vendorId === uid;

/** Also decides who can upload product images. */
export const canEditProduct = (caller: Caller, product: Pick<Product, 'vendorId'>) =>
  canManageProducts(caller) || isProductVendor(caller, product);

const readRules = {
  view: caller =>
    canManageProducts(caller) ? { access: 'all', uid: '' } : { access: 'active', uid: caller.uid },
  project: (product, { access, uid }) =>
    access === 'all' || (uid && product.vendorId === uid) ? product : toPublicProduct(product, uid),
  hiddenFields: ({ access }) => (access === 'all' ? [] : ['purchasePrice', 'priceList', 'deal']),
} satisfies Rules<Product, View>;

const writeRules = {
  maxWritesPerBatch: 1,
  update: async (caller, change, tx) => {
    const { before, after } = change;
    if (!canEditProduct(caller, before)) return false;
    preserveFields(change, serverOwnedFields);
    preserveImages(change);
    preserveDealUsers(change);
    mergeFilters(change);
    const newNames = mergePriceList(change);
    // An option always belongs to the vendor of its product.
    if (before.parentId) preserveFields(change, ['vendorId']);
    if (isProductVendor(caller, before)) {
      preserveFields(change, ['vendorId', 'sortedAt']);
      if (after.status && !before.status && isAwaitingApproval(before)) return false;
    }
    if (!changesAreValid(change, productValidators) || !keepsPrice(change)) return false;
    await requireNewVendor(change, tx);
    renameEntries(after, newNames);
    keepFormerNames(change, newNames);
    updatePriceSummary(change);
    return !isProductVendor(caller, before) || acceptVendorWrite(caller, change, tx);
  },
  delete: (caller, { before }) => hasPermission(caller, 'admin-products') || isProductVendor(caller, before),
} satisfies Rules<Product, View>;

/** products/{id} */
export const productsRules = {
  ...readRules,
  // Wishlists, carts and links query by id, and need inactive products too.
  scope: ({ access, uid }, query) => {
    const isOwn = query.where?.some(
      ([field, operator, id]) => field === 'vendorId' && operator === '==' && id && id === uid,
    );
    return access === 'all' || filtersById(query) || isOwn ? [] : listedProducts;
  },
  create: async (caller, change, tx) => {
    const { after } = change;
    if (!hasPermission(caller, 'admin-products') && !isProductVendor(caller, after)) return false;
    preserveFields(change, serverOwnedFields);
    preserveImages(change);
    preserveDealUsers(change);
    takeLoadedEntries(after);
    after.createdAt = tx.now;
    if (isProductVendor(caller, after)) {
      after.approved = (await readVendor(caller.uid, tx))?.approveAllProducts === true;
      after.status = after.approved && after.status !== false;
    }
    const validators = { ...productValidators, createdAt: isDate, approved: isBoolean };
    if (!changesAreValid(change, validators) || !keepsPrice(change)) return false;
    await requireNewVendor(change, tx);
    keepFormerNames(change);
    return !isProductVendor(caller, after) || acceptVendorWrite(caller, change, tx);
  },
  ...writeRules,
} satisfies Rules<Product, View>;

/** products/{id}/options/{optionId}: only the server creates options, as copies of their product. */
export const optionsRules = { ...readRules, ...writeRules } satisfies Rules<Product, View>;

/** Clients cannot change these fields: the stored values are kept. */
const serverOwnedFields = [
  'approved',
  'rating',
  'options',
  'dynamicLink',
  'vendorName',
  'inactiveByVendor',
  'vendorDisabled',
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

const isDealTime = objectWith({ date: nullable(isText), time: nullable(isText) });

const isPriceList = listOf(
  objectWith({
    weight: isText,
    price: isAmount,
    discountedPrice: nullable(isAmount),
    totalQuantity: isDigits,
    shippingWeight: optional(nullable(isAmount)),
    purchasePrice: optional(nullable(isAmount)),
    barcode: optional(isText),
    barcodeNo: optional(isText),
    sku: optional(isText),
    name: optional(isText),
    images: optional(listOf(isObject)),
    edit: value => value === undefined, // a malformed one
  }),
  MAX_PRICE_LIST_ENTRIES,
);

/** Carts, orders and stock identify a pack by its name. */
const hasUniqueNames = (packs: readonly PriceListEntry[]) =>
  new Set(packs.map(({ weight }) => weight)).size === packs.length;

/** Customers' lists read these fields unchecked, so one malformed product would break every list that contains it. */
const productValidators: AllFieldValidators<Product, (typeof serverOwnedFields)[number]> = {
  prodName: isText,
  nameToSearch: isText,
  prodDesc: isRichText,
  searchKeywords: listOf(isText, MAX_SEARCH_KEYWORDS),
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
  priceList: value => isPriceList(value) && hasUniqueNames(value as readonly PriceListEntry[]),
  productQty: isDigits,
  stopWhenNoQty: isBoolean,
  minQty: nullable(isAmount),
  maxQty: nullable(isAmount),
  shippingWeight: nullable(isAmount),
  coverPic: isObject,
  images: listOf(isObject),
  color: objectWith({ name: optional(isText), code: optional(isText), image: optional(isText) }),
  categories: listOf(isText),
  brands: listOf(isText),
  filters: isFilters,
  vendorId: isText,
  status: isBoolean,
  subscription: objectWith({
    dailyDiscount: nullable(isPercent),
    weeklyDiscount: nullable(isPercent),
    monthlyDiscount: nullable(isPercent),
  }),
  deal: objectWith({ discount: isPercent, start: isDealTime, end: isDealTime }),
  updatedAt: isDate,
  sortedAt: isDate,
};

const arePriceSlabs = listOf(
  objectOf<PriceSlab>({
    qty: value => listOf(isAmount, 2)(value) && (value as unknown[]).length === 2,
    price: isAmount,
    mrp: isAmount,
  }),
);

const isAppointmentPlan = objectOf<AppointmentPlan>({
  maxDays: isAmount,
  schedules: listOf(
    objectWith({
      day: oneOf(...weekdays),
      active: optional(isBoolean),
      schedule: optional(
        listOf(objectOf<AppointmentSlot>({ start: isText, end: isText, slotLimit: optional(isAmount) })),
      ),
    }),
  ),
});

const hasPrice = ({ isPriceList, priceList, prodPrice }: Partial<Product>) =>
  isPriceList ? !!priceList?.length && priceList.every(({ price }) => price > 0) : !!prodPrice;

/** products/{id} and its options, with the fields that only the server and the command line write. */
export const productShape: RecordShape<Product> = {
  fields: {
    ...productValidators,
    discountedPrice: nullable(isAmount),
    deal: objectOf<Deal>({
      isAllowed: isBoolean,
      discount: isPercent,
      start: isDealTime,
      end: isDealTime,
      specificUsers: optional(
        objectOf<NonNullable<Deal['specificUsers']>>({
          active: isBoolean,
          users: listOf(objectWith({ id: optional(isText), discount: isPercent }), 100_000),
        }),
      ),
    }),
    approved: isBoolean,
    rating: objectOf<RatingSummary>({ avgRating: isAmount, totalRatings: isAmount }),
    options: listOf(objectWith({ optionId: isText, coverPic: isText })),
    dynamicLink: isText,
    vendorName: isText,
    inactiveByVendor: isBoolean,
    vendorDisabled: isBoolean,
    createdAt: isDate,
    gstExclusive: isBoolean,
    extraCharges: objectOf<ExtraCharges>({
      active: optional(isBoolean),
      charge: isAmount,
      chargeAllQty: optional(isBoolean),
      label: optional(isText),
    }),
    isCod: isBoolean,
    priceSlabs: objectOf<NonNullable<Product['priceSlabs']>>({
      active: isBoolean,
      singleSlabs: optional(arePriceSlabs),
      variantSlabs: optional(mapOf(arePriceSlabs)),
    }),
    variantGroups: objectOf<NonNullable<Product['variantGroups']>>({
      active: isBoolean,
      groups: listOf(objectWith({ name: isText, variants: listOf(isText) })),
    }),
    productType: oneOf('quotation', 'appointment'),
    appointment: objectOf<NonNullable<Product['appointment']>>({
      schedules: objectOf<NonNullable<Product['appointment']>['schedules']>({
        single: optional(isAppointmentPlan),
        variant: optional(listOf(isAppointmentPlan)),
      }),
    }),
    ptype: oneOf('parent', 'child'),
    parentId: isText,
  },
  // Without a price, it would be sold for nothing.
  findMissing: product => (hasPrice(product) ? undefined : product.isPriceList ? 'priceList' : 'prodPrice'),
};

/** As in the editor, no product or pack can be made free. One that was imported without a price stays editable. */
const keepsPrice = ({ before, after }: Created<Product> | Updated<Product>) =>
  hasPrice(after) || (!!before && !hasPrice(before));

/** The cover is one of the product's images. */
function preserveImages(change: Created<Product> | Updated<Product>): void {
  mergeImages(change);
  const { before, after } = change;
  if (after.coverPic)
    after.coverPic = resolveImage(
      [before?.coverPic, ...(before?.images ?? [])],
      after.coverPic,
    ) as Product['coverPic'];
}

/** Keeps the stored user-specific discounts of a deal, which only the admin CLI sets. */
function preserveDealUsers({ before, after }: Created<Product> | Updated<Product>): void {
  if (!after.deal) return;
  const { specificUsers: _, ...deal } = after.deal;
  const stored = before?.deal?.specificUsers;
  after.deal = { ...deal, ...(stored && { specificUsers: stored }) };
}

const readVendor = (uid: string, tx: Transaction) => tx.read(`features/multiVendor/vendors/${uid}`);

/** Another user may have deleted the chosen vendor while this one was in the editor. Nobody would supply the product. */
async function requireNewVendor(
  { before, after: { vendorId } }: Created<Product> | Updated<Product>,
  tx: Transaction,
): Promise<void> {
  if (vendorId && vendorId !== before?.vendorId && !(await readVendor(vendorId, tx)))
    throw new ApiError('conflict', 'The vendor has been deleted');
}

/** A vendor can add only the categories and brands of their own record, and keep those that staff assigned. */
async function acceptVendorWrite(
  caller: Caller,
  change: Created<Product> | Updated<Product>,
  tx: Transaction,
): Promise<boolean> {
  const { before, after } = change;
  if (after.prodDesc !== before?.prodDesc) after.prodDesc = removeMedia(after.prodDesc, before?.prodDesc);
  const vendor = await readVendor(caller.uid, tx);
  const addsOnlyAllowed = (field: 'categories' | 'brands') =>
    (after[field] ?? []).every(id => before?.[field]?.includes(id) || vendor?.[field]?.includes(id));
  return (
    addsOnlyAllowed('categories') &&
    addsOnlyAllowed('brands') &&
    completeVendorProduct(change, tx.now) &&
    hasOnlyOwnImages(change, tx)
  );
}

/** Entries of curated product lists, which hold a copy of the product in `data`. */
export const productCopiesRules = {
  view: productsRules.view,
  project: (copy, { access, uid }) =>
    access === 'all' ? copy : { ...copy, data: toPublicProduct(copy.data, uid) },
  hiddenFields: ({ access }) => (access === 'all' ? [] : ['data']),
} satisfies Rules<{ data: Product }, View>;

/** Returns the product without purchase prices and without other users' ids. */
function toPublicProduct<P extends Partial<Product>>(product: P, uid: string): P {
  const { deal } = product;
  return { ...withoutCosts(product), ...(deal?.specificUsers && { deal: redactDeal(deal, uid) }) };
}

export function withoutCosts<P extends Partial<Product>>(product: P): P {
  const { purchasePrice: _, ...publicFields } = product;
  const priceList = product.priceList?.map(({ purchasePrice: _, ...entry }) => entry);
  return { ...publicFields, ...(priceList && { priceList }) } as P;
}

/** Hides other users' entries of a deal. Never empties the list, which would open the deal to everyone. */
function redactDeal(deal: NonNullable<Product['deal']>, uid: string): Product['deal'] {
  const { active, users } = deal.specificUsers!;
  // An import can leave null.
  if (!users?.length) return deal;
  const ownEntries = users.filter(({ id }) => uid && id === uid);
  return { ...deal, specificUsers: { active, users: ownEntries.length ? ownEntries : [{ discount: 0 }] } };
}
