import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import type { LinkTarget, RecordLinkKind } from '#domain/links/link-kind';
import type { StoredImage } from '#domain/product/image';
import { Documents } from '#app/platform/cloud/documents';
import { activeInAllRegions } from '../multi-region/filter-by-region.ts';

/** Products are too many to list at once; they are searched. */
export type ListedLinkKind = Exclude<RecordLinkKind, 'product'>;

export interface LinkCandidate {
  id: string;
  image?: Partial<StoredImage>;
  target: LinkTarget;
}

/** Lists the records that a link can lead to. Links are shown in all regions, so no region filter applies. */
@Service()
export class LinkTargets {
  private readonly documents = inject(Documents);

  async list(kind: ListedLinkKind): Promise<LinkCandidate[]> {
    switch (kind) {
      case 'category': {
        const categories = await this.documents.list('categories', activeInAllRegions);
        return categories.map(({ id, name, image, isSubcategories }) => ({
          id,
          image,
          target: { id, name, isSubcategories: !!isSubcategories },
        }));
      }
      case 'brand': {
        const brands = await this.documents.list('brands', activeInAllRegions);
        return brands.map(({ id, name, image }) => ({ id, image, target: { id, name } }));
      }
      case 'service': {
        const services = await this.documents.list('services', newestFirst('createdAt'));
        return services.map(service => ({
          id: service.id,
          image: service.banner,
          target: { id: service.id, name: service.name, serviceData: { ...service } },
        }));
      }
    }
  }
}
