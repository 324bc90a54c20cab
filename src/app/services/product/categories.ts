import { inject, Service } from '@angular/core';
import type { Category, Subcategory } from '#domain/category/category';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ErrorLog } from '#app/platform/log/error-log';
import { activeInAllRegions, filterByRegion } from '../multi-region/filter-by-region.ts';
import { SharedProducts } from '../shared/shared-products.ts';

/** Reads categories and subcategories for customers and admins. */
@Service()
export class Categories {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly products = inject(SharedProducts);
  private subcategorySubscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:getAllCategories', () => this.getAllCategories());
    bus.on('product:getAllCategoriesForShop', () => this.getAllCategoriesForShop());
    bus.on('product:getSubcategories', categoryId => this.getSubcategories(categoryId));
    bus.on('product:getSubcategoriesForUser', categoryId => this.getSubcategoriesForUser(categoryId));
  }

  /** Returns undefined if the request fails. */
  getAllCategoriesForSideMenu(): Promise<WithId<Category>[] | undefined> {
    return this.errors.guard('product-service:getAllCategoriesForSideMenu', () => this.listActive());
  }

  /** Returns active and inactive subcategories, or undefined if the request fails. */
  getSubcategoriesInNewProduct(categoryId: string): Promise<WithId<Subcategory>[] | undefined> {
    return this.errors.guard('product-service:getSubcategoriesInNewProduct', () =>
      this.listSubcategories(categoryId),
    );
  }

  /** Returns an empty object if the category is not found. */
  async getCategoryData(categoryId: string): Promise<Partial<WithId<Category>>> {
    const category = await this.errors.guard('product-service:getCategoryData', () =>
      this.documents.read(`categories/${categoryId}`),
    );
    return category ?? {};
  }

  /** Returns an empty object if the subcategory is not found. */
  async getSubcategoryData(categoryId: string, subcategoryId: string): Promise<Partial<WithId<Subcategory>>> {
    const subcategory = await this.errors.guard('product-service:getSubcategoryData', () =>
      this.documents.read(`${subcategoriesPath(categoryId)}/${subcategoryId}`),
    );
    return subcategory ?? {};
  }

  private async getAllCategories(): Promise<void> {
    const categories = await this.documents.list('categories', newestFirst('sortedAt'));
    if (categories.length) this.bus.publish('product:publishAllCategoriesForAdmin', categories);
    else this.bus.publish('product:noCategoryAvailable', 'admin');
  }

  private async getAllCategoriesForShop(): Promise<void> {
    const categories = await this.listActive();
    if (categories.length) this.bus.publish('product:publishAllCategoriesForShop', categories);
    else this.bus.publish('product:noCategoryAvailable', 'shop');
  }

  private async getSubcategories(categoryId: string): Promise<void> {
    const subcategories = await this.listSubcategories(categoryId);
    if (subcategories.length) this.bus.publish('product:publishSubcategories', subcategories, categoryId);
    else this.bus.publish('product:noSubcategories', categoryId);
  }

  private getSubcategoriesForUser(categoryId: string): void {
    this.subcategorySubscription?.stop();
    this.subcategorySubscription = this.documents.watch(
      subcategoriesPath(categoryId),
      activeInAllRegions,
      subcategories => {
        if (subcategories.length)
          this.bus.publish('product:publishSubcategoriesForUser', subcategories, categoryId);
        else this.bus.publish('product:noSubcategoriesForUser', categoryId);
      },
    );
  }

  private async listActive(): Promise<WithId<Category>[]> {
    const { regionId } = await this.products.checkRegionIdForApi();
    return this.documents.list('categories', filterByRegion(regionId));
  }

  private listSubcategories(categoryId: string): Promise<WithId<Subcategory>[]> {
    return this.documents.list(subcategoriesPath(categoryId), newestFirst('sortedAt'));
  }
}

export const subcategoriesPath = (categoryId: string) => `categories/${categoryId}/subcategories` as const;
