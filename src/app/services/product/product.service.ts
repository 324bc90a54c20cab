import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Section } from '#domain/page/section';
import type { Product } from '#domain/product/product';
import { Categories } from './categories.ts';
import { ProductLists } from './product-lists.ts';
import { SimilarProducts } from './similar-products.ts';

/** Product and category queries. A facade: the bus handlers are in the other files of this folder. */
@Service()
export class ProductService {
  private readonly lists = inject(ProductLists);
  private readonly similar = inject(SimilarProducts);
  private readonly handlers = [this.lists, inject(Categories)];

  initializeSubscriptions(): void {
    for (const handler of this.handlers) handler.initializeSubscriptions();
  }

  /** Returns the most similar products first. Throws if the request fails. */
  getSimilarProducts(product: Product, productId: string): Promise<WithId<Product>[]> {
    return this.similar.find(product, productId);
  }

  /** Returns the sections shown below the product on its details page, or undefined if the request fails. */
  getDescriptionSections(productId: string): Promise<readonly Section[] | undefined> {
    return this.lists.getDescriptionSections(productId);
  }
}
