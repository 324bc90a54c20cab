import type { Category, PickedCategoryImage, Subcategory } from '#domain/category/category';
import type { Stored } from '#domain/cloud/document-types';
import type { WithId } from '#domain/cloud/values';
import type { PickedImage } from '#domain/product/picked-image';
import type { Product } from '#domain/product/product';
import type { ProductChanges } from '#domain/product/product-changes';
import type { ProductListItem } from '#domain/product/product-list-item';

export interface ProductTopics extends ProductWritingTopics, ProductListTopics, CategoryTopics {}

interface ProductWritingTopics {
  /** The barcode is a data URL, or empty. Repeating the request with the same `productId` adds no second product. */
  'product:addProduct': [
    product: ProductChanges,
    images: readonly PickedImage[],
    barcode: string,
    productId?: string,
  ];
  'product:addSuccess': [header: string, message: string];
  'product:addFailure': [header: string, message: string];
  /** The product's `images` are written only if `replacesImages` is set. */
  'product:editProduct': [
    product: ProductChanges,
    productId: string,
    newImages: readonly PickedImage[],
    barcode: string,
    replacesImages: boolean,
  ];
  'product:editSuccess': [header: string, message: string];
  'product:editFailure': [header: string, message: string];
  'product:deleteProduct': [productId: string];
  'product:deleteSuccess': [header: string, message: string];
  'product:deleteFailure': [header: string, message: string];
  /** Toggles the product between active and inactive. */
  'product:updateStatus': [productId: string];
  'product:updateProductPostionSucess': [];
  'product:makeProductCopies': [copies: number, product: ProductListItem];
  'product:makeProductCopiesSuccess': [];
  'product:makeProductCopiesFailure': [];
}

/** What the id of a product list refers to. */
export type ListKind = 'categories' | 'brands' | 'vendor';

interface ProductListTopics {
  'product:getProducts': [id: string, kind: ListKind];
  'product:loadMoreProducts': [id: string, kind: ListKind];
  /** All pages loaded so far. Sorted, filtered and searched lists use this topic too. */
  'product:publishProducts': [products: ProductListItem[]];
  'product:noProductAvailable': [];
  'product:productsLimitReached': [];
  /** Stops updates to a list, when the user leaves it. The page below may have requested its own list already. */
  'product:removeSusbcriptions': [id: string];

  'product:getProductsForAdminProducts': [];
  'product:loadMoreProductsForAdminProducts': [];
  'product:loadPreviousProductsForAdminProducts': [];
  /** One page, published again after every change. */
  'product:publishProductsForAdminProducts': [products: ProductListItem[]];
  'product:noProductsAvailable': [];
  'product:productsForAdminProductsLimitReached': [];
  'product:previousProductsForAdminProductsLimitReached': [];
  'product:removeAdminProductsSub': [];

  /** These three lists are live. `limit` is the number of products to load, from the newest; the default is all. */
  'product:getProductsForCategory': [categoryId: string, limit?: number];
  'product:publishProductsForCategory': [products: WithId<Product>[], categoryId: string];
  'product:noProducts': [categoryId: string];
  'product:getProductsForSubcategory': [subcategoryId: string, limit?: number];
  'product:publishProductsForSubcategory': [products: WithId<Product>[], subcategoryId: string];
  'product:noProductsForSubcategory': [subcategoryId: string];
  /** Stops the list of a category or subcategory. */
  'product:removeCategoryProductsSub': [id: string];
  'product:getOutOfStockProducts': [limit?: number];
  'product:publishOutOfStockProducts': [products: WithId<Product>[]];
  'product:removeOutOfStockSub': [];

  'product:getProductWithId': [productId: string];
  /** `product` is undefined if not found. `productId` lets subscribers ignore a stale response. */
  'product:publishgetProductWithId': [product: Product | undefined, productId: string];
  'product:getAnalyticsProductsCount': [];
  'product:publishAnalyticsProductsCount': [count: number | null];
}

interface CategoryTopics {
  /** A request that is repeated with the same `id` completes the first one. So does "product:addSubcategory". */
  'product:addCategory': [
    category: Pick<Category, 'name' | 'status' | 'regionId' | 'description'> & { id?: string },
    image: readonly PickedCategoryImage[],
    banner: readonly PickedCategoryImage[],
  ];
  'product:addCategorySuccess': [];
  /** Writes the given fields only. So does "product:editSubcategory". */
  'product:editCategory': [
    category: Stored<`categories/${string}`> & { id: string },
    image: readonly PickedCategoryImage[],
    status: boolean,
    banner: readonly PickedCategoryImage[],
  ];
  'product:editCategorySuccess': [];
  'product:editCategoryFailure': [];
  'product:deleteCategory': [categoryId: string];
  'product:deleteCategorySuccess': [];
  'product:deleteCategoryFailure': [];
  'product:getAllCategories': [];
  'product:publishAllCategoriesForAdmin': [categories: WithId<Category>[]];
  /** The active categories in the customer's region. */
  'product:getAllCategoriesForShop': [];
  'product:publishAllCategoriesForShop': [categories: WithId<Category>[]];
  /** Which of the two lists is empty. */
  'product:noCategoryAvailable': [list: 'admin' | 'shop'];
  'product:changeSubcategoriesStatus': [isOn: boolean, categoryId: string];
  'product:changeSubcategoriesStatusSuccess': [];
  'product:updateCategoriesPostionSucess': [];

  'product:getSubcategories': [categoryId: string];
  /** Here and below, the id lets subscribers ignore a stale response. */
  'product:publishSubcategories': [subcategories: WithId<Subcategory>[], categoryId: string];
  'product:noSubcategories': [categoryId: string];
  /** Publishes the active subcategories, and again after every change. */
  'product:getSubcategoriesForUser': [categoryId: string];
  'product:publishSubcategoriesForUser': [subcategories: WithId<Subcategory>[], categoryId: string];
  'product:noSubcategoriesForUser': [categoryId: string];
  'product:addSubcategory': [
    subcategory: Pick<Subcategory, 'name' | 'status' | 'description'> & { id?: string },
    image: readonly PickedCategoryImage[],
    categoryId: string,
    banner: readonly PickedCategoryImage[],
  ];
  'product:addSubcategorySuccess': [];
  'product:editSubcategory': [
    subcategory: Partial<Subcategory>,
    image: readonly PickedCategoryImage[],
    subcategoryId: string,
    categoryId: string,
    banner: readonly PickedCategoryImage[],
  ];
  'product:editSubcategorySuccess': [];
  'product:deleteSubcategory': [subcategoryId: string, categoryId: string];
  'product:deleteSubcategorySuccess': [];
  'product:updateSubcategoriesPostionSucess': [];

  'product:getCategoriesBanner': [categoryId: string];
  'product:publishCategoriesBanner': [banner: Category['banner'], categoryId: string];
  'product:getSubCategoriesBanner': [categoryId: string, subcategoryId: string];
  'product:publishSubCategoriesBanner': [banner: Subcategory['banner'], subcategoryId: string];
}
