import { inject, Service } from '@angular/core';
import type { Listed } from '#domain/cloud/values';
import type { Section } from '#domain/page/section';
import type { Product } from '#domain/product/product';
import { Categories } from './categories.ts';
import { CategoryWriting } from './category-writing.ts';
import { ProductLists } from './product-lists.ts';
import { ProductOverviews } from './product-overviews.ts';
import { ProductPages } from './product-pages.ts';
import { ProductWriting } from './product-writing.ts';
import { SimilarProducts } from './similar-products.ts';

/** Everything about the shop's goods. Each subject answers its own requests, in a file beside this one. */
@Service()
export class ProductService {
  private readonly lists = inject(ProductLists);
  private readonly similar = inject(SimilarProducts);
  private readonly subjects = [
    inject(ProductWriting),
    this.lists,
    inject(ProductPages),
    inject(ProductOverviews),
    inject(Categories),
    inject(CategoryWriting),
  ];

  initializeSubscriptions(): void {
    for (const subject of this.subjects) subject.initializeSubscriptions();
  }

  /** Most alike first. Fails when the shop could not be asked. */
  getSimilarProducts(product: Product, productId: string): Promise<Listed<Product>[]> {
    return this.similar.find(product, productId);
  }

  /** What a product's page shows below it. */
  getDescriptionSections(productId: string): Promise<readonly Section[]> {
    return this.lists.getDescriptionSections(productId);
  }
}
