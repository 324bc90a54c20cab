import { Component, computed, inject, input, output, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import { IonIcon, IonItem, IonLabel, IonSpinner } from '#app/platform/ionic';
import { Categories } from '#app/services/product/categories';
import type { MenuEntry } from './menu-entries.ts';

/** A part of the catalogue, and the screen that shows it. */
export interface CatalogNode {
  route: 'shop' | 'shop-subcategories';
  state: { categoryId: string; categoryName: string } | { brandId: string; brandName: string };
}

/** An entry of the side menu that opens in its place: categories with what is below them, or brands. */
@Component({
  selector: 'app-catalogue-tree',
  imports: [IonIcon, IonItem, IonLabel, IonSpinner, TranslatePipe],
  templateUrl: './catalog-tree.component.html',
  styleUrl: './catalog-tree.component.css',
})
export class CatalogTreeComponent {
  readonly entry = input.required<MenuEntry>();
  /** Without them these are the categories, which the tree reads when it is opened. */
  readonly brands = input<readonly WithId<Brand>[]>();
  readonly chosen = output<CatalogNode>();

  protected readonly isOpen = signal(false);
  protected readonly isReading = signal(false);
  private readonly categories = signal<readonly WithId<Category>[]>([]);
  /** By their category; read once. */
  protected readonly subcategories = signal<Readonly<Record<string, readonly WithId<Subcategory>[]>>>({});
  protected readonly unfolded = signal<readonly string[]>([]);

  protected readonly rows = computed(
    () =>
      this.brands()?.map(({ id, name }) => ({ id, name, hasParts: false, shelf: ofBrand(id, name) })) ??
      this.categories().map(({ id, name, isSubcategories = false }) => ({
        id,
        name,
        hasParts: isSubcategories,
        shelf: ofCategory(id, name, isSubcategories),
      })),
  );
  protected readonly ofCategory = ofCategory;

  private readonly catalogue = inject(Categories);

  protected async toggle(): Promise<void> {
    if (this.isReading()) return;
    if (!this.isOpen() && !this.rows().length) {
      this.isReading.set(true);
      this.categories.set(await this.catalogue.getAllCategoriesForSideMenu());
      this.isReading.set(false);
    }
    this.isOpen.update(isOpen => !isOpen);
  }

  protected async getSubCategories(categoryId: string): Promise<void> {
    if (this.unfolded().includes(categoryId))
      return this.unfolded.update(ids => ids.filter(id => id !== categoryId));
    this.unfolded.update(ids => [...ids, categoryId]);
    if (this.subcategories()[categoryId]?.length) return;
    const all = await this.catalogue.getSubcategoriesInNewProduct(categoryId);
    this.subcategories.update(known => ({ ...known, [categoryId]: all.filter(({ status }) => status) }));
  }
}

const ofBrand = (brandId: string, brandName: string): CatalogNode => ({
  route: 'shop',
  state: { brandId, brandName },
});

function ofCategory(categoryId: string, categoryName: string, hasParts = false): CatalogNode {
  return { route: hasParts ? 'shop-subcategories' : 'shop', state: { categoryId, categoryName } };
}
