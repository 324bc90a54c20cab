import { Component, computed, inject, input, output, signal } from '@angular/core';
import type { Brand } from '#domain/brand/brand';
import type { Category, Subcategory } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import { screenBus } from '#app/bus/screen-bus';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { IonIcon, IonItem, IonLabel, IonSpinner } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import type { PageState } from '#app/platform/navigation/page-navigation';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { Categories } from '#app/services/product/categories';
import type { PlainEntry } from './menu-entries.ts';

/** The navigation target of a category or brand. */
type CategoryState = PageState<'shop-subcategories'>;
export type CatalogNode =
  | { route: 'shop-subcategories'; state: CategoryState }
  | { route: 'shop'; state: CategoryState | { brandId: string; brandName: string } };

/** An expandable side menu entry that lists categories with their subcategories, or brands. */
@Component({
  selector: 'app-catalog-tree',
  imports: [IonIcon, IonItem, IonLabel, IonSpinner, TranslatePipe],
  templateUrl: './catalog-tree.component.html',
  styleUrl: './catalog-tree.component.css',
})
export class CatalogTreeComponent {
  readonly entry = input.required<PlainEntry>();
  /** If omitted, the tree lists categories, which it loads when first expanded. */
  readonly brands = input<readonly WithId<Brand>[]>();
  readonly chosen = output<CatalogNode>();

  protected readonly isOpen = signal(false);
  protected readonly isLoading = signal(false);
  private readonly categories = signal<readonly WithId<Category>[]>([]);
  /** Cached by category id. */
  protected readonly subcategories = signal<Readonly<Record<string, readonly WithId<Subcategory>[]>>>({});
  protected readonly expandedIds = signal<readonly string[]>([]);

  protected readonly rows = computed(
    () =>
      this.brands()?.map(({ id, name }) => ({ id, name, hasChildren: false, node: brandNode(id, name) })) ??
      this.categories().map(({ id, name, isSubcategories = false }) => ({
        id,
        name,
        hasChildren: isSubcategories,
        node: categoryNode(id, name, isSubcategories),
      })),
  );
  protected readonly categoryNode = categoryNode;

  private readonly catalog = inject(Categories);
  private readonly isOffline = inject(Connectivity).isOffline;
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);

  constructor() {
    const bus = screenBus('catalog-tree');
    for (const topic of ['multi-region:regionChanged', 'auth:signedOut'] as const)
      bus.on(topic, () => {
        this.isOpen.set(false);
        this.categories.set([]);
      });
  }

  protected async toggle(): Promise<void> {
    if (this.isLoading()) return;
    if (!this.isOpen() && !this.rows().length) {
      if (this.isOffline()) return this.reportFailure();
      this.isLoading.set(true);
      const categories = await this.catalog.getAllCategoriesForSideMenu();
      this.isLoading.set(false);
      if (!categories) return this.reportFailure();
      this.categories.set(categories);
    }
    this.isOpen.update(isOpen => !isOpen);
  }

  protected async getSubCategories(categoryId: string): Promise<void> {
    if (this.expandedIds().includes(categoryId))
      return this.expandedIds.update(ids => ids.filter(id => id !== categoryId));
    this.expandedIds.update(ids => [...ids, categoryId]);
    if (this.subcategories()[categoryId]?.length) return;
    const all = await this.catalog.getSubcategoriesInNewProduct(categoryId);
    if (all)
      return this.subcategories.update(cached => ({
        ...cached,
        [categoryId]: all.filter(({ status }) => status),
      }));
    this.expandedIds.update(ids => ids.filter(id => id !== categoryId));
    return this.reportFailure();
  }

  /** The entry stays closed, so that the next tap asks again. */
  private reportFailure(): Promise<void> {
    const { offline, some_issue_msg } = this.labels.labels.SHARED;
    return this.dialogs.presentToast(this.isOffline() ? offline : some_issue_msg);
  }
}

const brandNode = (brandId: string, brandName: string): CatalogNode => ({
  route: 'shop',
  state: { brandId, brandName },
});

function categoryNode(categoryId: string, categoryName: string, hasChildren = false): CatalogNode {
  return { route: hasChildren ? 'shop-subcategories' : 'shop', state: { categoryId, categoryName } };
}
