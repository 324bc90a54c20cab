import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { subcategoriesPath } from './categories.ts';

/** Reads the banner above the products of a category, subcategory or brand. */
@Service()
export class CatalogBanners {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('product:getCategoriesBanner', async categoryId => {
      const category = await documents.read(`categories/${categoryId}`);
      bus.publish('product:publishCategoriesBanner', category?.banner, categoryId);
    });
    bus.on('product:getSubCategoriesBanner', async (categoryId, id) => {
      const subcategory = await documents.read(`${subcategoriesPath(categoryId)}/${id}`);
      bus.publish('product:publishSubCategoriesBanner', subcategory?.banner, id);
    });
    bus.on('brands:getBrandsBanner', async brandId => {
      const brand = await documents.read(`brands/${brandId}`);
      if (brand) bus.publish('brands:publishBrandsBanner', brand.banner);
    });
  }
}
