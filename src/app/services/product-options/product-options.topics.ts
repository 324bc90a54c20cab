import type { WithId } from '#domain/cloud/values';
import type { PickedImage } from '#domain/product/picked-image';
import type { OptionSummary, Product } from '#domain/product/product';
import type { ProductChanges } from '#domain/product/product-changes';

/** An option is a separate product shown on its parent's page, such as the same shirt in red. */
export interface ProductOptionsTopics {
  'product-options:getAllProductOptions': [productId: string];
  'product-options:publishAllProductOptions': [options: WithId<Product>[]];
  'product-options:deleteProductOption': [optionId: string, productId: string];
  'product-options:deleteProductOptionSuccess': [];
  /** `barcode` is a data URL, or empty to keep the current one. */
  'product-options:editProductOption': [
    option: ProductChanges,
    productId: string,
    optionId: string,
    newImages: readonly PickedImage[],
    barcode: string,
    needToUpdateImages: boolean,
  ];
  'product-options:editSuccess': [header: string, message: string];
  'product-options:editFailure': [header: string, message: string];
  'product-options:getOptionData': [productId: string, optionId: string];
  /** Includes all options of the product. `optionId` lets subscribers ignore a stale response. */
  'product-options:publishOptionData': [
    option: Product | undefined,
    options: readonly OptionSummary[],
    optionId: string,
  ];
}
