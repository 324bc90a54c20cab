import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import type { VariantType } from '#domain/variants/variant-type';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

const colors = 'variants/colors/options';

/** What the product editor offers to choose from: kinds of variants, ready values for them, and colours. */
@Service()
export class VariantsService {
  private readonly bus = serviceBus('variants-service');
  private readonly documents = inject(Documents);
  private types: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('variants:getAllColors', async () =>
      bus.publish('variants:publishAllColors', await this.documents.list(colors, newestFirst('createdAt'))),
    );
    bus.on('variants:deleteColor', async (colorId, index) => {
      await this.documents.delete(`${colors}/${colorId}`);
      bus.publish('variants:deleteColorSuccess', index);
    });
    bus.on('variants:getVariantsTypeData', () => this.getVariantsTypeData());
    bus.on('variants:getAllTemplates', async () =>
      bus.publish('variants:publishAllTemplates', await this.documents.list('variants/templates/options')),
    );
    bus.on('auth:signedOut', () => this.types?.stop());
  }

  private getVariantsTypeData(): void {
    this.types?.stop(); // else every later change would be told twice
    this.types = this.documents.watchOne<{ attributes?: readonly VariantType[] }>('variants/types', types =>
      this.bus.publish(
        'variants:publishVariantsTypeData',
        (types?.attributes ?? []).filter(({ active }) => active),
      ),
    );
  }
}
