import { inject, Service } from '@angular/core';
import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import type { Choice, ChoiceWithSublist } from '#domain/filter/filter';
import { Documents } from '#app/platform/cloud/documents';
import { filterByRegion } from '../multi-region/filter-by-region.ts';
import { subcategoriesOf } from '../product/categories.ts';

/** On whose lists a filter may be offered. */
@Service()
export class FilterChoices {
  private readonly documents = inject(Documents);

  async getCategoriesWithSubcategories(): Promise<ChoiceWithSublist[]> {
    const categories = await this.documents.list<Category>('categories', filterByRegion(''));
    return Promise.all(
      categories.map(async category => {
        const subcategories = category.isSubcategories ? await this.getSubcategories(category.id) : [];
        return { ...choice(category), sublist: subcategories.map(choice) };
      }),
    );
  }

  getSubcategories(categoryId: string): Promise<WithId<Subcategory>[]> {
    return this.documents.list<Subcategory>(subcategoriesOf(categoryId), filterByRegion(''));
  }

  async getBrands(): Promise<ChoiceWithSublist[]> {
    const brands = await this.documents.list<Brand>('brands', filterByRegion(''));
    return brands.map(brand => ({ ...choice(brand), sublist: [] }));
  }
}

const choice = ({ id, name }: WithId<{ name: string }>): Choice => ({ id, name, active: false });
