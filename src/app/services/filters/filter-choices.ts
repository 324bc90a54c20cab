import { inject, Service } from '@angular/core';
import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { Listed } from '#domain/cloud/values';
import type { Choice, ChoiceWithSublist } from '#domain/filter/filter';
import { Documents } from '../../platform/cloud/documents.ts';
import { offeredIn } from '../multi-region/offered-in.ts';
import { subcategoriesOf } from '../product/categories.ts';

/** On whose lists a filter may be offered. */
@Service()
export class FilterChoices {
  private readonly documents = inject(Documents);

  async getCategoriesWithSubcategories(): Promise<ChoiceWithSublist[]> {
    const categories = await this.documents.list<Category>('categories', offeredIn(''));
    return Promise.all(
      categories.map(async category => {
        const subcategories = category.isSubcategories ? await this.getSubcategories(category.id) : [];
        return { ...choice(category), sublist: subcategories.map(choice) };
      }),
    );
  }

  getSubcategories(categoryId: string): Promise<Listed<Subcategory>[]> {
    return this.documents.list<Subcategory>(subcategoriesOf(categoryId), offeredIn(''));
  }

  async getBrands(): Promise<ChoiceWithSublist[]> {
    const brands = await this.documents.list<Brand>('brands', offeredIn(''));
    return brands.map(brand => ({ ...choice(brand), sublist: [] }));
  }
}

const choice = ({ id, name }: Listed<{ name: string }>): Choice => ({ id, name, active: false });
