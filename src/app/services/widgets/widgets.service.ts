import { inject, Service } from '@angular/core';
import type { Brand } from '#domain/brand/brand';
import type { Category } from '#domain/category/category';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { PageLayout, Section, WidgetType } from '#domain/page/section';
import type { Widget, WidgetProduct, WidgetSlide } from '#domain/page/widget';
import { isListed, listedProducts } from '#domain/product/listing';
import type { Product } from '#domain/product/product';
import { listItem } from '#domain/product/product-list-item';
import type { Vendor } from '#domain/vendor/vendor';
import { Documents } from '#app/platform/cloud/documents';
import { listByIds } from '#app/platform/cloud/list-by-ids';
import { ErrorLog } from '#app/platform/log/error-log';
import { SharedProducts } from '../shared/shared-products.ts';
import type { ResolvedPage, ResolvedSection } from '#domain/page/resolved-section';

type Content = Omit<ResolvedSection, keyof Section>;
/** Resolves to undefined if the widget has nothing to show. */
type ContentLoader = (widgetId: string, regionId: string) => Promise<Content | undefined>;

const VENDOR_PRODUCTS_LIMIT = 24;

/** Loads the pages that admins compose from sections, with each section's content. */
@Service()
export class WidgetsService {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly products = inject(SharedProducts);

  private readonly loaders: Partial<Record<WidgetType, ContentLoader>> = {
    'banner-slider': id => this.readSlides(id),
    'image-banner': id => this.readSlides(id),
    'product-carousel': id => this.readProducts(id),
    'product-list': id => this.readProducts(id),
    categories: (id, region) => this.readEntries(id, region, 'categories', 'categoryList'),
    brands: (id, region) => this.readEntries(id, region, 'brands', 'brandList'),
    services: (id, region) => this.readEntries(id, region, 'services', 'serviceList'),
    'image-block': id => this.readWidget(id, () => true),
    'video-block': id => this.readWidget(id, () => true),
    'text-block': id => this.readWidget(id, ({ description }) => !!description),
    document: id => this.readWidget(id, ({ pdfUrl }) => !!pdfUrl),
    form: id => this.readWidget(id, ({ formTitle }) => !!formTitle),
    vendors: id => this.readWidget(id, () => true),
  };

  /** Loads a page; "homepage" is the home tab. Returns undefined if the request fails. */
  getSections(pageId = 'homepage'): Promise<ResolvedPage | undefined> {
    return this.errors.guard('widgets-service:getSections', async () => {
      const [page, { regionId }] = await Promise.all([
        this.documents.read<PageLayout>(`pages/${pageId}`),
        this.products.checkRegionIdForApi(),
      ]);
      const sections = (page?.sections ?? []).filter(section => isShown(section, regionId));
      return { pageName: page?.name ?? '', sections: await this.resolve(sections, regionId) };
    });
  }

  /** Loads the content of sections embedded in a vendor or product. Omits empty sections. */
  async resolveSections(sections: readonly Section[]): Promise<readonly ResolvedSection[]> {
    const { regionId } = await this.products.checkRegionIdForApi();
    return this.resolve(sections, regionId);
  }

  /** Loads a vendor's page. A vendor without sections gets a list of their newest products. Empty if the request fails. */
  async getVendorSections({ id, sections = [] }: WithId<Vendor>): Promise<readonly ResolvedSection[]> {
    const found = await this.errors.guard(
      'widgets-service:getVendorSections',
      async (): Promise<readonly ResolvedSection[]> => {
        const resolved = await this.resolveSections(sections);
        if (resolved.length) return resolved;
        const newest = await this.documents.list<Product>('products', {
          where: [...listedProducts, ['vendorId', '==', id]],
          ...newestFirst('sortedAt'),
          limit: VENDOR_PRODUCTS_LIMIT,
        });
        const products = newest.map(listItem);
        return products.length
          ? [{ widgetType: 'product-list', widgetID: id, sectionName: '', location: 'all', products }]
          : [];
      },
    );
    return found ?? [];
  }

  /** Returns documents in the order of `ids`, skipping deleted ones. Empty if the request fails. */
  async getMultipleTaggedItems<T>(
    ids: readonly string[],
    collection: 'categories' | 'brands' | 'products',
  ): Promise<WithId<T>[]> {
    const found = await this.errors.guard('widgets-service:getMultipleTaggedItems', () =>
      listByIds<T>(this.documents, collection, ids),
    );
    return found ?? [];
  }

  /** Loads all sections in parallel and omits those that fail. */
  private async resolve(sections: readonly Section[], regionId: string): Promise<readonly ResolvedSection[]> {
    const resolved = sections.map(section =>
      this.errors.guard('widgets-service:getWidgetData', async (): Promise<ResolvedSection | undefined> => {
        const content = await this.loaders[section.widgetType]?.(section.widgetID, regionId);
        return content && { ...section, ...content };
      }),
    );
    return (await Promise.all(resolved)).filter(section => section !== undefined);
  }

  private async readSlides(widgetId: string): Promise<Content | undefined> {
    const slides = await this.documents.list<WidgetSlide>(`widgets/${widgetId}/slides`, {
      where: [['active', '==', true]],
      ...newestFirst('createdAt'),
    });
    return slides.length ? { slides } : undefined;
  }

  private async readProducts(widgetId: string): Promise<Content | undefined> {
    const copies = await this.documents.list<WidgetProduct>(
      `widgets/${widgetId}/products`,
      newestFirst('sortedAt'),
    );
    const products = copies.filter(({ data }) => isListed(data)).map(({ id, data }) => ({ id, data }));
    return products.length ? { products } : undefined;
  }

  private async readEntries(
    widgetId: string,
    regionId: string,
    collection: 'categories' | 'brands' | 'services',
    list: 'categoryList' | 'brandList' | 'serviceList',
  ): Promise<Content | undefined> {
    const widget = await this.documents.read<Widget>(`widgets/${widgetId}`);
    const found = await listByIds<Category | Brand>(this.documents, collection, widget?.[list] ?? []);
    const entries = found.filter(
      entry => entry.status !== false && (!regionId || entry.regionId?.includes(regionId)),
    );
    return entries.length ? { entries } : undefined;
  }

  private async readWidget(
    widgetId: string,
    hasContent: (widget: Widget) => boolean,
  ): Promise<Content | undefined> {
    const widget = await this.documents.read<Widget>(`widgets/${widgetId}`);
    return widget && hasContent(widget) ? { widget } : undefined;
  }
}

const isShown = ({ location, regionId }: Section, customerRegionId: string) =>
  ['app', 'all'].includes(location) && (!customerRegionId || !!regionId?.includes(customerRegionId));
