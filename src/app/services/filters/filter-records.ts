import { inject, Service } from '@angular/core';
import type { Update } from '#domain/cloud/document-types';
import type { Filter } from '#domain/filter/filter';
import type { FeatureSwitch } from '#domain/settings/feature-switch';
import { readSettings } from '#domain/settings/read-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';

const FILTERS_PATH = 'features/filters/list';

/** Reads and writes the filter definitions: the product attributes that customers can filter by. */
@Service()
export class FilterRecords {
  private readonly bus = serviceBus('filters-service');
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('filters:saveFilter', (filter, changes) => this.saveFilter(filter, changes));
    bus.on('filters:toggleFiltersActive', async active => {
      await documents.merge('features/filters', { active });
      bus.publish('filters:filtersActiveChanged');
    });
    bus.on('filters:getActiveStatus', async () =>
      bus.publish('filters:publishActiveStatus', await this.readStatus()),
    );
    bus.on('filters:getAllFilters', async () =>
      bus.publish('filters:publishAllFilters', await documents.list(FILTERS_PATH)),
    );
    bus.on('filters:getAllActiveFilters', async () => {
      const active = await documents.list(FILTERS_PATH, { where: [['active', '==', true]] });
      bus.publish('filters:publishAllActiveFilters', active);
    });
    bus.on('filters:toggleSingleFilterActive', async (active, filterId) => {
      await documents.update(`${FILTERS_PATH}/${filterId}`, { active });
      bus.publish('filters:singleFilterActiveChanged');
      bus.publish('filters:getAllFilters');
    });
    bus.on('filters:deleteFilter', async filterId => {
      await documents.delete(`${FILTERS_PATH}/${filterId}`);
      bus.publish('filters:filterDeleted');
      bus.publish('filters:getAllFilters');
    });
  }

  readStatus(): Promise<FeatureSwitch> {
    return readSettings(this.documents, 'features/filters');
  }

  private async saveFilter(
    { id, ...filter }: Filter & { id?: string },
    changes?: Update<`${typeof FILTERS_PATH}/${string}`>,
  ): Promise<void> {
    const path = `${FILTERS_PATH}/${id || this.documents.newId()}` as const;
    await (changes ? this.documents.update(path, changes) : this.documents.set(path, filter));
    this.bus.publish('filters:filterSaved');
    this.bus.publish('filters:getAllFilters');
  }
}
