import { inject, Service } from '@angular/core';
import { listByIds } from '#domain/cloud/document-reader';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import { PageLoader } from '#domain/page/page-loader';
import type { ResolvedPage, ResolvedSection } from '#domain/page/resolved-section';
import type { Section } from '#domain/page/section';
import { listedProducts } from '#domain/product/listing';
import { listItem } from '#domain/product/product-list-item';
import type { RecordIn } from '#domain/cloud/document-types';
import type { Vendor } from '#domain/vendor/vendor';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { SharedProducts } from '../shared/shared-products.ts';

const VENDOR_PRODUCTS_LIMIT = 24;

/** Loads the pages that admins compose from sections, with each section's content. */
@Service()
export class WidgetsService {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly products = inject(SharedProducts);
  private readonly pages = new PageLoader(this.documents, error =>
    this.errors.log(error, 'widgets-service:getWidgetData'),
  );

  /** Loads a page; "homepage" is the home tab. Returns undefined if the request fails. */
  getSections(pageId = 'homepage'): Promise<ResolvedPage | undefined> {
    return this.errors.guard('widgets-service:getSections', () => {
      const region = this.products.checkRegionIdForApi().then(({ regionId }) => regionId);
      return this.pages.load(pageId, region);
    });
  }

  /** Loads the content of sections embedded in a vendor or product. Omits the empty ones, and marks those that fail. */
  async resolveSections(sections: readonly Section[]): Promise<readonly ResolvedSection[]> {
    const { regionId } = await this.products.checkRegionIdForApi();
    return this.pages.resolve(sections, regionId);
  }

  /**
   * Loads a vendor's page. A vendor without sections gets a list of their newest products. Returns undefined if the request
   * fails.
   */
  getVendorSections({ id, sections = [] }: WithId<Vendor>): Promise<readonly ResolvedSection[] | undefined> {
    return this.errors.guard(
      'widgets-service:getVendorSections',
      async (): Promise<readonly ResolvedSection[]> => {
        const resolved = await this.resolveSections(sections);
        if (resolved.length) return resolved;
        const newest = await this.documents.list('products', {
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
  }

  /** Returns documents in the order of `ids`, skipping deleted ones. */
  getMultipleTaggedItems<Collection extends 'categories' | 'brands' | 'products'>(
    ids: readonly string[],
    collection: Collection,
  ): Promise<WithId<RecordIn<Collection>>[]> {
    return listByIds(this.documents, collection, ids);
  }
}
