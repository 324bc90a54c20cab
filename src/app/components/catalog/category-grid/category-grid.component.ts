import { Component, inject, input } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { StoredImage } from '#domain/product/image';
import type { Service } from '#domain/service/service';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import type { AppPath, NavigationArguments } from '#app/platform/navigation/page-navigation';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive.ts';

/** The fields shared by categories, subcategories, brands and services. */
export interface CatalogEntry {
  id: string;
  name: string;
  image?: Partial<StoredImage>;
  banner?: Partial<StoredImage> | readonly Partial<StoredImage>[];
  isSubcategories?: boolean;
}

/** A grid of categories, brands or services. With a title it is a section of a page and uses smaller tiles. */
@Component({
  selector: 'app-category-grid',
  imports: [ImagePreloaderDirective],
  template: `
    @if (title()) {
      <h2>
        <bdi>{{ title() }}</bdi>
      </h2>
    }
    <div [class.small]="title()">
      @for (item of list(); track item.id) {
        <button type="button" (click)="onClickItem(item)">
          <img [targetSource]="getImgUrl(item)" [class.photo]="listType() === 'services'" alt="" />
          <bdi>{{ item.name }}</bdi>
        </button>
      }
    </div>
  `,
  styleUrl: './category-grid.component.css',
})
export class CategoryGridComponent {
  readonly list = input.required<readonly CatalogEntry[]>();
  /** "categories", "subcategories", "brands" or "services". */
  readonly listType = input.required<string>();
  readonly title = input('');
  /** The parent category, when the list holds subcategories. */
  readonly subcatParentId = input('');
  readonly subcatParentName = input('');

  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly signInGate = inject(SignInGate);

  protected getImgUrl({ image, banner }: CatalogEntry): string {
    const isService = this.listType() === 'services';
    const [source] = [(isService ? banner : image) ?? []].flat();
    const fallbackUrl = isService ? 'assets/img/service-default-banner.png' : 'assets/img/img-preloader.png';
    const thumbnailUrl = this.title() && source?.thumb;
    return thumbnailUrl || source?.mob || source?.url || fallbackUrl;
  }

  protected async onClickItem(item: CatalogEntry): Promise<void> {
    const { id, name } = item;
    const category = { categoryId: id, categoryName: name };
    switch (this.listType()) {
      case 'categories':
        return this.open(item.isSubcategories ? 'shop-subcategories' : 'shop', { state: category });
      case 'subcategories': {
        const [subcatParentId, subcatParentName] = [this.subcatParentId(), this.subcatParentName()];
        return this.open('shop', { state: { ...category, subcatParentId, subcatParentName } });
      }
      case 'brands':
        return this.open('shop', { state: { brandId: id, brandName: name } });
      case 'services': {
        const { must_be_user_to_access_services_msg: message } = this.labels.labels.CO_CATEGORY_GRID;
        if (await this.signInGate.checkLoginStatus(message))
          await this.open('service-response', {
            state: { serviceId: id, serviceData: item as unknown as WithId<Service> },
          });
      }
    }
  }

  private async open<Path extends AppPath>(path: Path, ...options: NavigationArguments<Path>): Promise<void> {
    await this.navigation.navigateForward(path, ...options);
  }
}
