import { inject, Service } from '@angular/core';
import type { Category, PickedCategoryImage, Subcategory } from '#domain/category/category';
import { fieldOp, type WithId } from '#domain/cloud/values';
import { placeholderUrl } from '#domain/product/image';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { subcategoriesPath } from './categories.ts';

/** Holds at most one image. */
type PickedImages = readonly PickedCategoryImage[];

/** Category management for admins. The server writes the URLs of uploaded images to the category. */
@Service()
export class CategoryAdministration {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:addCategory', (category, images, banner) => this.addCategory(category, images, banner));
    bus.on('product:editCategory', (category, images, _, banner) =>
      this.editCategory(category, images, banner),
    );
    bus.on('product:deleteCategory', categoryId => this.deleteCategory(categoryId));
    bus.on('product:changeSubcategoriesStatus', async (isSubcategories, categoryId) => {
      await this.documents.update(`categories/${categoryId}`, { isSubcategories });
      bus.publish('product:changeSubcategoriesStatusSuccess');
      this.refreshLists();
    });

    bus.on('product:addSubcategory', (...args) => this.addSubcategory(...args));
    bus.on('product:editSubcategory', (subcategory, images, id, categoryId, banner) =>
      this.editSubcategory(subcategory, images, [categoryId, id], banner),
    );
    bus.on('product:deleteSubcategory', async (id, categoryId) => {
      await this.documents.delete(`${subcategoriesPath(categoryId)}/${id}`);
      bus.publish('product:deleteSubcategorySuccess');
    });
  }

  /** Stores a `sortedAt` between those of the category's new neighbors. */
  updateCategoriesPosition(categoryId: string, sortedAt: Date): Promise<void> {
    return this.errors.guard('product-service:updateCategoriesPosition', async () => {
      await this.documents.update(`categories/${categoryId}`, { sortedAt });
      this.refreshLists();
      this.bus.publish('product:updateCategoriesPostionSucess');
    });
  }

  updateSubcategoriesPosition(subcategoryId: string, sortedAt: Date, categoryId: string): Promise<void> {
    return this.errors.guard('product-service:updateSubcategoriesPosition', async () => {
      await this.documents.update(`${subcategoriesPath(categoryId)}/${subcategoryId}`, { sortedAt });
      this.bus.publish('product:updateSubcategoriesPostionSucess');
    });
  }

  private async addCategory(
    { name, status, regionId, description }: Partial<Category>,
    images: PickedImages,
    banner: PickedImages,
  ): Promise<void> {
    const record = { name, status, regionId, description, image: {}, sortedAt: fieldOp.now };
    await this.uploadForCategory(await this.documents.add('categories', record), images, banner);
    this.bus.publish('product:addCategorySuccess');
    this.refreshLists();
  }

  private async editCategory(
    category: WithId<Category>,
    images: PickedImages,
    banner: PickedImages,
  ): Promise<void> {
    // These fields are edited separately and may have changed while the editor was open.
    const { sortedAt: _, isSubcategories: __, ...fields } = category;
    const isSaved = await this.errors.succeeds('product-service:editCategory', async () => {
      await this.documents.update(`categories/${category.id}`, fields);
      await this.uploadForCategory(category.id, images, banner);
    });
    if (!isSaved) return this.bus.publish('product:editCategoryFailure');
    this.bus.publish('product:editCategorySuccess');
    this.refreshLists();
  }

  private async deleteCategory(categoryId: string): Promise<void> {
    const isDeleted = await this.errors.succeeds('product-service:deleteCategory', () =>
      this.documents.delete(`categories/${categoryId}`),
    );
    if (!isDeleted) return this.bus.publish('product:deleteCategoryFailure');
    this.bus.publish('product:deleteCategorySuccess');
    this.refreshLists();
  }

  private async addSubcategory(
    { name, status, description }: Partial<Subcategory>,
    images: PickedImages,
    categoryId: string,
    banner: PickedImages,
  ): Promise<void> {
    const image = images.length ? {} : { url: placeholderUrl };
    const record = { name, status, description, image, sortedAt: fieldOp.now };
    const id = await this.documents.add(subcategoriesPath(categoryId), record);
    await this.uploadForSubcategory([categoryId, id], images, banner);
    this.bus.publish('product:addSubcategorySuccess');
  }

  private async editSubcategory(
    { name, status, image, banner, description }: Partial<Subcategory>,
    images: PickedImages,
    [categoryId, id]: readonly [string, string],
    newBanner: PickedImages,
  ): Promise<void> {
    const fields = { name, status, image, banner, description };
    await this.documents.update(`${subcategoriesPath(categoryId)}/${id}`, fields);
    await this.uploadForSubcategory([categoryId, id], images, newBanner);
    this.bus.publish('product:editSubcategorySuccess');
  }

  private async uploadForCategory(
    categoryId: string,
    images: PickedImages,
    banner: PickedImages,
  ): Promise<void> {
    for (const { imgData, imgSize } of images) {
      const image = { url: '', size: imgSize, uploadedAt: fieldOp.now, categoryId };
      const imageId = await this.documents.add('media/images/categories', image);
      await this.files.upload(`categories/${categoryId}/image/${imageId}.png`, imgData);
    }
    for (const { imgData } of banner)
      await this.files.upload(`categoriesBanner/${categoryId}/image/${Date.now()}.png`, imgData);
  }

  private async uploadForSubcategory(
    [categoryId, id]: readonly [string, string],
    images: PickedImages,
    banner: PickedImages,
  ): Promise<void> {
    for (const { imgData } of images)
      await this.files.upload(`subcategories/${categoryId}/image/${id}/${Date.now()}.png`, imgData);
    for (const { imgData } of banner)
      await this.files.upload(`subCategoriesBanner/${categoryId}/banner/${id}/${Date.now()}.png`, imgData);
  }

  private refreshLists(): void {
    this.bus.publish('product:getAllCategories');
    this.bus.publish('product:getAllCategoriesForShop');
  }
}
