import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Section } from '#domain/page/section';
import type { Product } from '#domain/product/product';
import { Categories } from './categories.ts';
import { ProductLists } from './product-lists.ts';
import { ProductPager } from './product-pager.ts';
import { SimilarProducts } from './similar-products.ts';

/** Everything about the shop's goods. Each subject answers its own requests, in a file beside this one. */
@Service()
export class ProductService {
  private readonly lists = inject(ProductLists);
  private readonly similar = inject(SimilarProducts);
  private readonly subjects = [this.lists, inject(ProductPager), inject(Categories)];

  initializeSubscriptions(): void {
    for (const subject of this.subjects) subject.initializeSubscriptions();
  }

  /** Most alike first. Fails when the shop could not be asked. */
  getSimilarProducts(product: Product, productId: string): Promise<WithId<Product>[]> {
    return this.similar.find(product, productId);
  }

  /** What a product's page shows below it. */
  getDescriptionSections(productId: string): Promise<readonly Section[]> {
    return this.lists.getDescriptionSections(productId);
  }
}
