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
  /** Value in the search index: a brand's id, a category's name, or the parent's name for a subcategory. */
  searchKey: string;
}

export function toListSource(state: Partial<ShopState> = {}): ListSource | undefined {
  const { categoryId, categoryName = '', subcatParentName, brandId, brandName = '', vendorId } = state;
  if (categoryId)
    return {
      kind: 'categories',
      id: categoryId,
      name: categoryName,
      searchKey: subcatParentName || categoryName,
    };
  if (brandId) return { kind: 'brands', id: brandId, name: brandName, searchKey: brandId };
  if (vendorId) return { kind: 'vendor', id: vendorId, name: state.vendorName ?? '', searchKey: '' };
  return undefined;
}
