import type { Brand } from '../brand/brand.ts';
import type { Category } from '../category/category.ts';
import { listByIds, type DocumentReader } from '../cloud/document-reader.ts';
import { newestFirst, type Cursor } from '../cloud/query.ts';
import type { WithId } from '../cloud/values.ts';
import { isFeatureOn } from '../settings/shop-offer.ts';
import { isListed, listedProducts } from '../product/listing.ts';
import type { Product } from '../product/product.ts';
import { listItem } from '../product/product-list-item.ts';
import type { ResolvedPage, ResolvedSection } from './resolved-section.ts';
import type { Section, WidgetType } from './section.ts';
import { widgetImageUrl } from './widget-image.ts';
import type { Widget, WidgetSlide } from './widget.ts';

type Content = Omit<ResolvedSection, keyof Section>;
/** Resolves to undefined if the widget has nothing to show. */
type ContentLoader = (widgetId: string, regionId: string) => Promise<Content | undefined>;

/** How many products are read at once, starting with the newest. */
const PRODUCTS_PER_READ = 50;
/** The newest products may all belong to other regions. Then more are read, until there are some for the home page. */
const MIN_PRODUCTS = 10;
const MAX_READS = 4;

/** Loads the pages that admins compose from sections, with each section's content. */
export class PageLoader {
  private readonly documents: DocumentReader;
  private readonly onSectionError: (error: unknown) => void;

  private readonly loaders: Partial<Record<WidgetType, ContentLoader>> = {
    'banner-slider': id => this.readSlides(id),
    'image-banner': id => this.readSlides(id, ({ image }) => !!widgetImageUrl(image)),
    'product-carousel': id => this.readProducts(id),
    'product-list': id => this.readProducts(id),
    categories: (id, region) => this.readEntries(id, region, 'categories', 'categoryList'),
    brands: (id, region) => this.readEntries(id, region, 'brands', 'brandList'),
    services: async (id, region) =>
      (await isFeatureOn('services', this.documents))
        ? this.readEntries(id, region, 'services', 'serviceList')
        : undefined,
    'image-block': id => this.readWidget(id, () => true),
    'video-block': id => this.readWidget(id, () => true),
    'text-block': id => this.readWidget(id, ({ description }) => !!description),
    document: id => this.readWidget(id, ({ pdfUrl }) => !!pdfUrl),
    form: id => this.readWidget(id, ({ formTitle }) => !!formTitle),
    vendors: async id =>
      (await isFeatureOn('multiVendor', this.documents)) ? this.readWidget(id, () => true) : undefined,
  };

  constructor(documents: DocumentReader, onSectionError: (error: unknown) => void) {
    this.documents = documents;
    this.onSectionError = onSectionError;
  }

  /** Loads a page; "homepage" is the home tab. `regionId` is empty for the whole catalog. */
  async load(pageId: string, region: string | Promise<string>): Promise<ResolvedPage> {
    const [page, regionId] = await Promise.all([this.documents.read(`pages/${pageId}`), region]);
    const sections = (page?.sections ?? []).filter(section => isShown(section, regionId));
    const resolved = await this.resolve(sections, regionId);
    if (pageId !== 'homepage' || resolved.length) return { pageName: page?.name ?? '', sections: resolved };
    return { pageName: '', sections: await this.loadCatalog(regionId) };
  }

  /** The home page of a shop or a region that has none yet: its categories and newest products. */
  private async loadCatalog(regionId: string): Promise<readonly ResolvedSection[]> {
    const [categories, newest] = await Promise.all([
      this.documents.list('categories', { where: [['status', '==', true]], ...newestFirst('sortedAt') }),
      this.listProducts(),
    ]);
    const entries = categories.filter(category => !regionId || category.regionId?.includes(regionId));
    const groupIds = regionId ? await this.listGroupIds(entries, regionId) : undefined;
    const isOffered = ({ categories = [], brands = [] }: Product) =>
      !groupIds || [...categories, ...brands].some(id => groupIds.has(id));
    const products = newest.filter(isOffered);
    let last = newest[PRODUCTS_PER_READ - 1];
    for (let reads = 1; last && products.length < MIN_PRODUCTS && reads < MAX_READS; reads++) {
      const older = await this.listProducts([last.sortedAt, last.id]);
      products.push(...older.filter(isOffered));
      last = older[PRODUCTS_PER_READ - 1];
    }
    const section = { widgetID: '', sectionName: '', location: 'app' };
    return [
      ...(entries.length ? [{ ...section, widgetType: 'categories' as const, entries }] : []),
      ...(products.length
        ? [{ ...section, widgetType: 'product-list' as const, products: products.map(listItem) }]
        : []),
    ];
  }

  private listProducts(after?: Cursor): Promise<WithId<Product>[]> {
    const newest = { where: listedProducts, ...newestFirst('sortedAt'), limit: PRODUCTS_PER_READ };
    return this.documents.list('products', after ? { ...newest, after } : newest);
  }

  /** Returns the ids by which products belong to a region: those of its categories, their subcategories, and its brands. */
  private async listGroupIds(
    categories: readonly WithId<Category>[],
    regionId: string,
  ): Promise<ReadonlySet<string>> {
    const parents = categories.filter(({ isSubcategories }) => isSubcategories);
    const groups = await Promise.all([
      this.documents.list('brands', { where: [['regionId', 'has', regionId]] }),
      ...parents.map(({ id }) => this.documents.list(`categories/${id}/subcategories`)),
    ]);
    return new Set([...categories, ...groups.flat()].map(({ id }) => id));
  }

  /**
   * Loads all sections in parallel and omits the empty ones. Marks those that could not be read, because the page may still
   * show them.
   */
  async resolve(sections: readonly Section[], regionId: string): Promise<readonly ResolvedSection[]> {
    const resolved = sections.map(async (section): Promise<ResolvedSection | undefined> => {
      try {
        const content = await this.loaders[section.widgetType]?.(section.widgetID, regionId);
        return content && { ...section, ...content };
      } catch (error) {
        this.onSectionError(error);
        return { ...section, hasFailed: true };
      }
    });
    return (await Promise.all(resolved)).filter(section => section !== undefined);
  }

  private async readSlides(
    widgetId: string,
    hasContent: (slide: WidgetSlide) => boolean = () => true,
  ): Promise<Content | undefined> {
    const active = await this.documents.list(`widgets/${widgetId}/slides`, {
      where: [['active', '==', true]],
      ...newestFirst('createdAt'),
    });
    const slides = active.filter(hasContent);
    return slides.length ? { slides } : undefined;
  }

  private async readProducts(widgetId: string): Promise<Content | undefined> {
    const copies = await this.documents.list(`widgets/${widgetId}/products`, newestFirst('sortedAt'));
    const products = copies.filter(({ data }) => isListed(data)).map(({ id, data }) => ({ id, data }));
    return products.length ? { products } : undefined;
  }

  private async readEntries(
    widgetId: string,
    regionId: string,
    collection: 'categories' | 'brands' | 'services',
    list: 'categoryList' | 'brandList' | 'serviceList',
  ): Promise<Content | undefined> {
    const widget = await this.documents.read(`widgets/${widgetId}`);
    const found = await listByIds(this.documents, collection, widget?.[list] ?? []);
    const entries = (found as WithId<Category | Brand>[]).filter(
      entry => entry.status !== false && (!regionId || entry.regionId?.includes(regionId)),
    );
    return entries.length ? { entries } : undefined;
  }

  private async readWidget(
    widgetId: string,
    hasContent: (widget: Widget) => boolean,
  ): Promise<Content | undefined> {
    const widget = await this.documents.read(`widgets/${widgetId}`);
    return widget && hasContent(widget) ? { widget } : undefined;
  }
}

const isShown = ({ location, regionId }: Section, customerRegionId: string) =>
  ['app', 'all'].includes(location) && (!customerRegionId || !!regionId?.includes(customerRegionId));
