import type { ListKind } from '#app/services/product/product.topics';

/** What the screen before hands over: a category, a subcategory with the category above it, a brand or a vendor. */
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
  /** The search knows brands by their id and categories by their name, of a subcategory the one above it. */
  searchedAs: string;
}

export function toListSource(state: Partial<ShopState> = {}): ListSource | undefined {
  const { categoryId, categoryName = '', subcatParentName, brandId, brandName = '', vendorId } = state;
  if (categoryId)
    return {
      kind: 'categories',
      id: categoryId,
      name: categoryName,
      searchedAs: subcatParentName || categoryName,
    };
  if (brandId) return { kind: 'brands', id: brandId, name: brandName, searchedAs: brandId };
  if (vendorId) return { kind: 'vendor', id: vendorId, name: state.vendorName ?? '', searchedAs: '' };
  return undefined;
}
