import { inject, Service } from '@angular/core';
import type { Category, PickedCategoryImage, Subcategory } from '#domain/category/category';
import { fieldOp, type WithId } from '#domain/cloud/values';
import { placeholder } from '#domain/product/image';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { subcategoriesOf } from './categories.ts';

/** At most one. */
type Picked = readonly PickedCategoryImage[];

/** What administrators do with the parts of the catalogue. The shop writes the addresses of their pictures itself. */
@Service()
export class CategoryAdministration {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:addCategory', (category, picture, banner) => this.addCategory(category, picture, banner));
    bus.on('product:editCategory', (category, picture, _, banner) =>
      this.editCategory(category, picture, banner),
    );
    bus.on('product:deleteCategory', categoryId => this.deleteCategory(categoryId));
    bus.on('product:changeSubcategoriesStatus', async (isSubcategories, categoryId) => {
      await this.documents.update(`categories/${categoryId}`, { isSubcategories });
      bus.publish('product:changeSubcategoriesStatusSuccess');
      this.renewLists();
    });

    bus.on('product:addSubcategory', (...asked) => this.addSubcategory(...asked));
    bus.on('product:editSubcategory', (subcategory, picture, id, categoryId, banner) =>
      this.editSubcategory(subcategory, picture, [categoryId, id], banner),
    );
    bus.on('product:deleteSubcategory', async (id, categoryId) => {
      await this.documents.delete(`${subcategoriesOf(categoryId)}/${id}`);
      bus.publish('product:deleteSubcategorySuccess');
    });
  }

  /** `sortedAt` lies between those of its new neighbours. */
  updateCategoriesPosition(categoryId: string, sortedAt: Date): Promise<void> {
    return this.errors.guard('product-service:updateCategoriesPosition', async () => {
      await this.documents.update(`categories/${categoryId}`, { sortedAt });
      this.renewLists();
      this.bus.publish('product:updateCategoriesPostionSucess');
    });
  }

  updateSubcategoriesPosition(subcategoryId: string, sortedAt: Date, categoryId: string): Promise<void> {
    return this.errors.guard('product-service:updateSubcategoriesPosition', async () => {
      await this.documents.update(`${subcategoriesOf(categoryId)}/${subcategoryId}`, { sortedAt });
      this.bus.publish('product:updateSubcategoriesPostionSucess');
    });
  }

  private async addCategory(
    { name, status, regionId, description }: Partial<Category>,
    picture: Picked,
    banner: Picked,
  ): Promise<void> {
    const record = { name, status, regionId, description, image: {}, sortedAt: fieldOp.now };
    await this.uploadForCategory(await this.documents.add('categories', record), picture, banner);
    this.bus.publish('product:addCategorySuccess');
    this.renewLists();
  }

  private async editCategory(row: WithId<Category>, picture: Picked, banner: Picked): Promise<void> {
    // These have switches and moves of their own, perhaps while the editor was open.
    const { sortedAt: _, isSubcategories: __, ...fields } = row;
    const isSaved = await this.errors.succeeds('product-service:editCategory', async () => {
      await this.documents.update(`categories/${row.id}`, fields);
      await this.uploadForCategory(row.id, picture, banner);
    });
    if (!isSaved) return this.bus.publish('product:editCategoryFailure');
    this.bus.publish('product:editCategorySuccess');
    this.renewLists();
  }

  private async deleteCategory(categoryId: string): Promise<void> {
    const isDeleted = await this.errors.succeeds('product-service:deleteCategory', () =>
      this.documents.delete(`categories/${categoryId}`),
    );
    if (!isDeleted) return this.bus.publish('product:deleteCategoryFailure');
    this.bus.publish('product:deleteCategorySuccess');
    this.renewLists();
  }

  private async addSubcategory(
    { name, status, description }: Partial<Subcategory>,
    picture: Picked,
    categoryId: string,
    banner: Picked,
  ): Promise<void> {
    const image = picture.length ? {} : { url: placeholder };
    const record = { name, status, description, image, sortedAt: fieldOp.now };
    const id = await this.documents.add(subcategoriesOf(categoryId), record);
    await this.uploadForSubcategory([categoryId, id], picture, banner);
    this.bus.publish('product:addSubcategorySuccess');
  }

  private async editSubcategory(
    { name, status, image, banner, description }: Partial<Subcategory>,
    picture: Picked,
    [categoryId, id]: readonly [string, string],
    newBanner: Picked,
  ): Promise<void> {
    const fields = { name, status, image, banner, description };
    await this.documents.update(`${subcategoriesOf(categoryId)}/${id}`, fields);
    await this.uploadForSubcategory([categoryId, id], picture, newBanner);
    this.bus.publish('product:editSubcategorySuccess');
  }

  private async uploadForCategory(categoryId: string, picture: Picked, banner: Picked): Promise<void> {
    for (const { imgData, imgSize } of picture) {
      const image = { url: '', size: imgSize, uploadedAt: fieldOp.now, categoryId };
      const imageId = await this.documents.add('media/images/categories', image);
      await this.files.upload(`categories/${categoryId}/image/${imageId}.png`, imgData);
    }
    for (const { imgData } of banner)
      await this.files.upload(`categoriesBanner/${categoryId}/image/${Date.now()}.png`, imgData);
  }

  private async uploadForSubcategory(
    [categoryId, id]: readonly [string, string],
    picture: Picked,
    banner: Picked,
  ): Promise<void> {
    for (const { imgData } of picture)
      await this.files.upload(`subcategories/${categoryId}/image/${id}/${Date.now()}.png`, imgData);
    for (const { imgData } of banner)
      await this.files.upload(`subCategoriesBanner/${categoryId}/banner/${id}/${Date.now()}.png`, imgData);
  }

  private renewLists(): void {
    this.bus.publish('product:getAllCategories');
    this.bus.publish('product:getAllCategoriesForShop');
  }
}
