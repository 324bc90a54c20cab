import { inject, Service } from '@angular/core';
import type { Subcategory } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import type { FilterTarget, FilterTargetWithSublist } from '#domain/filter/filter';
import { Documents } from '#app/platform/cloud/documents';
import { activeInAllRegions } from '../multi-region/filter-by-region.ts';
import { subcategoriesPath } from '../product/categories.ts';

/** Loads the categories and brands that a filter can be assigned to. */
@Service()
export class FilterChoices {
  private readonly documents = inject(Documents);

  async getCategoriesWithSubcategories(): Promise<FilterTargetWithSublist[]> {
    const categories = await this.documents.list('categories', activeInAllRegions);
    return Promise.all(
      categories.map(async category => {
        const subcategories = category.isSubcategories ? await this.getSubcategories(category.id) : [];
        return { ...toChoice(category), sublist: subcategories.map(toChoice) };
      }),
    );
  }

  getSubcategories(categoryId: string): Promise<WithId<Subcategory>[]> {
    return this.documents.list(subcategoriesPath(categoryId), activeInAllRegions);
  }

  async getBrands(): Promise<FilterTargetWithSublist[]> {
    const brands = await this.documents.list('brands', activeInAllRegions);
    return brands.map(brand => ({ ...toChoice(brand), sublist: [] }));
  }
}

const toChoice = ({ id, name }: WithId<{ name: string }>): FilterTarget => ({ id, name, active: false });
