import type { CartItem } from '../cart/cart-item.ts';
import { getProductPath } from '../cart/product-path.ts';
import { listByIds, type DocumentReader } from '../cloud/document-reader.ts';
import type { WithId } from '../cloud/values.ts';
import { readSettings } from '../settings/read-settings.ts';
import { isFeatureOn } from '../settings/shop-offer.ts';
import type { Address } from '../user/address.ts';
import { findNearestRegion } from './nearest-region.ts';
import { servesPincode } from './region-pincode.ts';
import type { Region } from './region.ts';

/** Where an order goes, as far as that is known. */
interface Destination {
  address?: Partial<Pick<Address, 'pincode' | 'lat' | 'lng'>> | null | undefined;
  /** The id of the region that the customer shops in. It counts only where the address does not tell the region. */
  chosenRegion?: string | undefined;
}

type OrderedLine = Pick<CartItem, 'productId' | 'parentProductId' | 'orderType'>;

/**
 * Returns the active regions that deliver to the destination, which can be none. Undefined: any product can go there, because
 * the shop has no regions, or because the region is not known.
 */
export async function findServingRegions(
  { address, chosenRegion }: Destination,
  documents: DocumentReader,
): Promise<readonly WithId<Region>[] | undefined> {
  if (!(await isFeatureOn('multiRegion', documents))) return undefined;
  const regions = await documents.list('features/multiRegion/regions', { where: [['active', '==', true]] });
  if (!regions.length) return undefined;
  const { regionType } = await readSettings(documents, 'features/multiRegion');
  const { pincode, lat, lng } = address ?? {};
  if (regionType !== 'area' && pincode?.trim())
    return regions.filter(region => servesPincode(region, pincode));
  if (regionType === 'area' && typeof lat === 'number' && typeof lng === 'number') {
    const { status, deliverable, region } = await findNearestRegion({ lat, lng }, regions, documents);
    if (status === 'success') return regions.filter(({ id }) => deliverable && id === region?.id);
  }
  const chosen = regions.filter(({ id }) => id === chosenRegion);
  return chosen.length ? chosen : undefined;
}

/**
 * Returns the ids of the ordered products that no region of the destination has. As in the customer's product lists, a region
 * has the products of its categories, of their subcategories, and of its brands. Staff answer a request for quotation
 * themselves, and add free products to any order.
 */
export async function findProductsNotInRegion(
  lines: readonly OrderedLine[],
  destination: Destination,
  documents: DocumentReader,
): Promise<string[]> {
  const goods = lines.filter(
    ({ productId, orderType }) => productId && orderType !== 'quotation' && orderType !== 'free',
  );
  const regions = goods.length ? await findServingRegions(destination, documents) : undefined;
  if (!regions) return [];
  const products = await Promise.all(goods.map(line => readGroups(line, documents)));
  // A deleted product is missing for another reason.
  const wanted = products.filter(product => product !== undefined);
  const groups = await listRegionGroups(
    regions.map(({ id }) => id),
    documents,
  );
  const notFound = wanted.filter(product => !product.groups.some(id => groups.has(id)));
  const subcategories = await listSubcategories(
    [...groups].filter(([, kind]) => kind === 'categories').map(([id]) => id),
    notFound.flatMap(product => product.groups),
    documents,
  );
  const missing = notFound.filter(product => !product.groups.some(id => subcategories.has(id)));
  return [...new Set(missing.map(({ productId }) => productId))];
}

/** Returns the categories, subcategories and brands of the line's product. An option also has those of its product. */
async function readGroups(
  { productId, parentProductId }: OrderedLine,
  documents: DocumentReader,
): Promise<{ productId: string; groups: readonly string[] } | undefined> {
  const product = await documents.read(getProductPath({ productId, parentProductId }));
  const parent = parentProductId ? await documents.read(`products/${parentProductId}`) : undefined;
  const groupsOf = (record = product) => [...(record?.categories ?? []), ...(record?.brands ?? [])];
  return product && { productId, groups: [...groupsOf(), ...(parent ? groupsOf(parent) : [])] };
}

/** Returns the ids of the regions' categories and brands. */
async function listRegionGroups(
  regionIds: readonly string[],
  documents: DocumentReader,
): Promise<ReadonlyMap<string, 'categories' | 'brands'>> {
  const groups = new Map<string, 'categories' | 'brands'>();
  for (const kind of ['categories', 'brands'] as const)
    for (const id of regionIds)
      for (const group of await documents.list(kind, { where: [['regionId', 'has', id]] }))
        groups.set(group.id, kind);
  return groups;
}

/** Returns those ids that are subcategories of the categories. Most products also name the category, and need no look-up. */
async function listSubcategories(
  categories: readonly string[],
  ids: readonly string[],
  documents: DocumentReader,
): Promise<ReadonlySet<string>> {
  const found = new Set<string>();
  if (ids.length)
    for (const category of categories)
      for (const { id } of await listByIds(documents, `categories/${category}/subcategories`, [
        ...new Set(ids),
      ]))
        found.add(id);
  return found;
}
