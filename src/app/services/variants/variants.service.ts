import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

const COLORS_PATH = 'variants/colors/options';

/** The choices in the product editor: variant types, value templates and colors. */
@Service()
export class VariantsService {
  private readonly bus = serviceBus('variants-service');
  private readonly documents = inject(Documents);
  private typesSubscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('variants:getAllColors', async () =>
      bus.publish(
        'variants:publishAllColors',
        await this.documents.list(COLORS_PATH, newestFirst('createdAt')),
      ),
    );
    bus.on('variants:deleteColor', async (colorId, index) => {
      await this.documents.delete(`${COLORS_PATH}/${colorId}`);
      bus.publish('variants:deleteColorSuccess', index);
    });
    bus.on('variants:getVariantsTypeData', () => this.getVariantsTypeData());
    bus.on('variants:getAllTemplates', async () =>
      bus.publish('variants:publishAllTemplates', await this.documents.list('variants/templates/options')),
    );
    bus.on('auth:signedOut', () => this.typesSubscription?.stop());
  }

  private getVariantsTypeData(): void {
    this.typesSubscription?.stop(); // otherwise every later change would be published twice
    this.typesSubscription = this.documents.watchOne('variants/types', types =>
      this.bus.publish(
        'variants:publishVariantsTypeData',
        (types?.attributes ?? []).filter(({ active }) => active),
      ),
    );
  }
}
