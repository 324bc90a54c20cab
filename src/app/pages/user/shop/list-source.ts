import type { Documents } from '#app/platform/cloud/documents';
import { subcategoriesPath } from '#app/services/product/categories';
import type { ListKind } from '#app/services/product/product.topics';

/** Navigation state of the product list: a category, a subcategory with its parent, a brand or a vendor. */
export interface ShopState {
  categoryId: string;
  categoryName: string;
  subcatParentId: string;
  subcatParentName: string;
  brandId: string;
  brandName: string;
  vendorId: string;
  vendorName: string;
}

export interface ListSource {
  kind: ListKind;
  id: string;
  name: string;
}

export function toListSource(state: Partial<ShopState>): ListSource | undefined {
  const { categoryId, brandId, vendorId } = state;
  if (categoryId) return { kind: 'categories', id: categoryId, name: state.categoryName ?? '' };
  if (brandId) return { kind: 'brands', id: brandId, name: state.brandName ?? '' };
  if (vendorId) return { kind: 'vendor', id: vendorId, name: state.vendorName ?? '' };
  return undefined;
}

/** Finds the category, brand, vendor or subcategory with this id, for a URL that is opened without navigation state. */
export async function findShopState(id: string, documents: Documents): Promise<Partial<ShopState>> {
  const [categories, brand, vendor] = await Promise.all([
    documents.list('categories'),
    documents.read(`brands/${id}`),
    documents.read(`features/multiVendor/vendors/${id}`),
  ]);
  const category = categories.find(category => category.id === id);
  if (category) return { categoryId: id, categoryName: category.name };
  if (brand) return { brandId: id, brandName: brand.name };
  if (vendor) return { vendorId: id, vendorName: vendor.name };
  const parents = categories.filter(({ isSubcategories }) => isSubcategories);
  const subcategories = await Promise.all(
    parents.map(parent => documents.read(`${subcategoriesPath(parent.id)}/${id}`)),
  );
  const index = subcategories.findIndex(Boolean);
  const [parent, subcategory] = [parents[index], subcategories[index]];
  if (!parent || !subcategory) return {};
  return {
    categoryId: id,
    categoryName: subcategory.name,
    subcatParentId: parent.id,
    subcatParentName: parent.name,
  };
}
