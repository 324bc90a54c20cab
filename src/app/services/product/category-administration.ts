import { inject, Service } from '@angular/core';
import type { Category, PickedCategoryImage, Subcategory } from '#domain/category/category';
import { fieldOp, type WithId } from '#domain/cloud/values';
import { placeholderUrl } from '#domain/product/image';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { ResumableSaves, type ResumableSteps } from '../shared/resumable-saves.ts';
import { subcategoriesPath } from './categories.ts';

/** Holds at most one image. */
type PickedImages = readonly PickedCategoryImage[];

/** Category management for admins. The server writes the URLs of uploaded images to the category. */
@Service()
export class CategoryAdministration {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly saves = inject(ResumableSaves);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:addCategory', (category, images, banner) => this.addCategory(category, images, banner));
    bus.on('product:editCategory', (category, images, _, banner) =>
      this.editCategory(category, images, banner),
    );
    bus.on('product:deleteCategory', categoryId => this.deleteCategory(categoryId));
    bus.onFailure('product:editCategory', () => bus.publish('product:editCategoryFailure'));
    bus.onFailure('product:deleteCategory', () => bus.publish('product:deleteCategoryFailure'));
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

  /** Stores a `sortedAt` between those of the category's new neighbors. Returns whether the write succeeded. */
  updateCategoriesPosition(categoryId: string, sortedAt: Date): Promise<boolean> {
    return this.errors.succeeds('product-service:updateCategoriesPosition', async () => {
      await this.documents.update(`categories/${categoryId}`, { sortedAt });
      this.refreshLists();
      this.bus.publish('product:updateCategoriesPostionSucess');
    });
  }

  updateSubcategoriesPosition(subcategoryId: string, sortedAt: Date, categoryId: string): Promise<boolean> {
    return this.errors.succeeds('product-service:updateSubcategoriesPosition', async () => {
      await this.documents.update(`${subcategoriesPath(categoryId)}/${subcategoryId}`, { sortedAt });
      this.bus.publish('product:updateSubcategoriesPostionSucess');
    });
  }

  private async addCategory(
    { id = this.documents.newId(), name, status, regionId, description }: Partial<WithId<Category>>,
    images: PickedImages,
    banner: PickedImages,
  ): Promise<void> {
    await this.saves.run(`categories/${id}`, async save => {
      await save.create({ name, status, regionId, description }, { image: {}, sortedAt: fieldOp.now });
      await this.uploadForCategory(save, id, images, banner);
    });
    this.bus.publish('product:addCategorySuccess');
    this.refreshLists();
  }

  private async editCategory(
    { id, name, status, regionId, description, image, banner }: Topics['product:editCategory'][0],
    images: PickedImages,
    newBanner: PickedImages,
  ): Promise<void> {
    await this.saves.run(`categories/${id}`, async save => {
      await save.update({ name, status, regionId, description, image, banner });
      await this.uploadForCategory(save, id, images, newBanner);
    });
    this.bus.publish('product:editCategorySuccess');
    this.refreshLists();
  }

  private async deleteCategory(categoryId: string): Promise<void> {
    await this.documents.delete(`categories/${categoryId}`);
    this.bus.publish('product:deleteCategorySuccess');
    this.refreshLists();
  }

  private async addSubcategory(
    { id = this.documents.newId(), name, status, description }: Partial<WithId<Subcategory>>,
    images: PickedImages,
    categoryId: string,
    banner: PickedImages,
  ): Promise<void> {
    const image = images.length ? {} : { url: placeholderUrl };
    await this.saves.run(`${subcategoriesPath(categoryId)}/${id}`, async save => {
      await save.create({ name, status, description }, { image, sortedAt: fieldOp.now });
      await this.uploadForSubcategory(save, [categoryId, id], images, banner);
    });
    this.bus.publish('product:addSubcategorySuccess');
  }

  private async editSubcategory(
    { name, status, image, banner, description }: Partial<Subcategory>,
    images: PickedImages,
    [categoryId, id]: readonly [string, string],
    newBanner: PickedImages,
  ): Promise<void> {
    await this.saves.run(`${subcategoriesPath(categoryId)}/${id}`, async save => {
      await save.update({ name, status, image, banner, description });
      await this.uploadForSubcategory(save, [categoryId, id], images, newBanner);
    });
    this.bus.publish('product:editSubcategorySuccess');
  }

  private async uploadForCategory(
    save: ResumableSteps,
    categoryId: string,
    images: PickedImages,
    banner: PickedImages,
  ): Promise<void> {
    for (const { imgData, imgSize } of images) {
      const imageId = await save.once('imageId', imgData, () =>
        this.documents.add('media/images/categories', {
          url: '',
          size: imgSize,
          uploadedAt: fieldOp.now,
          categoryId,
        }),
      );
      await save.upload(`categories/${categoryId}/image`, imgData, imageId);
    }
    for (const { imgData } of banner) await save.upload(`categoriesBanner/${categoryId}/image`, imgData);
  }

  private async uploadForSubcategory(
    save: ResumableSteps,
    [categoryId, id]: readonly [string, string],
    images: PickedImages,
    banner: PickedImages,
  ): Promise<void> {
    for (const { imgData } of images) await save.upload(`subcategories/${categoryId}/image/${id}`, imgData);
    for (const { imgData } of banner)
      await save.upload(`subCategoriesBanner/${categoryId}/banner/${id}`, imgData);
  }

  private refreshLists(): void {
    this.bus.publish('product:getAllCategories');
    this.bus.publish('product:getAllCategoriesForShop');
  }
}
