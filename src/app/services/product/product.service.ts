import { inject, Service } from '@angular/core';
import { Categories } from './categories.ts';
import { ProductLists } from './product-lists.ts';
import { ProductOverviews } from './product-overviews.ts';
import { ProductWriting } from './product-writing.ts';

/** Everything about the shop's goods. Each subject answers its own requests, in a file beside this one. */
@Service()
export class ProductService {
  private readonly subjects = [
    inject(ProductWriting),
    inject(ProductLists),
    inject(ProductOverviews),
    inject(Categories),
  ];

  initializeSubscriptions(): void {
    for (const subject of this.subjects) subject.initializeSubscriptions();
  }
}
