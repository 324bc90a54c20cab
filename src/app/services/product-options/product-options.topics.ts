import type { WithId } from '#domain/cloud/values';
import type { PickedImage } from '#domain/product/picked-image';
import type { OptionSummary, Product } from '#domain/product/product';

/** An option is a product of its own on the page of another: the same shirt in red. */
export interface ProductOptionsTopics {
  'product-options:getAllProductOptions': [productId: string];
  'product-options:publishAllProductOptions': [options: WithId<Product>[]];
  'product-options:deleteProductOption': [optionId: string, productId: string];
  'product-options:deleteProductOptionSuccess': [];
  /** The barcode is a data URL, or empty when it stays. */
  'product-options:editProductOption': [
    option: Product,
    productId: string,
    optionId: string,
    newImages: readonly PickedImage[],
    barcode: string,
    needToUpdateImages: boolean,
  ];
  'product-options:editSuccess': [header: string, message: string];
  'product-options:editFailure': [header: string, message: string];
  'product-options:getOptionData': [productId: string, optionId: string];
  /** With all options of its product. The id tells whose late answer this is. */
  'product-options:publishOptionData': [
    option: Product | undefined,
    options: readonly OptionSummary[],
    optionId: string,
  ];
}
