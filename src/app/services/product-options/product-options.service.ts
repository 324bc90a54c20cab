import { inject, Service } from '@angular/core';
import { listItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { LabelService } from '#app/platform/labels/label.service';
import { optionLocation, ProductSaving, type ProductEdit } from '../product/product-saving.ts';

/** Manages product options: variations that have their own document but share the parent's page. */
@Service()
export class ProductOptionsService {
  private readonly bus = serviceBus('product-options-service');
  private readonly documents = inject(Documents);
  private readonly labels = inject(LabelService);
  private readonly saving = inject(ProductSaving);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product-options:getAllProductOptions', async productId =>
      bus.publish(
        'product-options:publishAllProductOptions',
        await this.documents.list(optionsPath(productId)),
      ),
    );
    bus.on('product-options:deleteProductOption', async (optionId, productId) => {
      await this.documents.delete(`${optionsPath(productId)}/${optionId}`);
      bus.publish('product-options:getAllProductOptions', productId);
      bus.publish('product-options:deleteProductOptionSuccess');
    });
    bus.on(
      'product-options:editProductOption',
      (product, productId, optionId, newImages, barcode, replacesImages) =>
        this.editProductOption(productId, optionId, { product, newImages, barcode, replacesImages }),
    );
    bus.onFailure('product-options:editProductOption', () => {
      const { failure, product_not_edited_successfully } = this.labels.labels.PRODUCT_OPTIONS_SERVICE;
      bus.publish('product-options:editFailure', failure, product_not_edited_successfully);
    });
    bus.on('product-options:getOptionData', (productId, optionId) => this.getOptionData(productId, optionId));
  }

  private async editProductOption(productId: string, optionId: string, edit: ProductEdit): Promise<void> {
    await this.saving.edit(optionLocation(productId, optionId), edit);
    const { success, product_edited_successfully } = this.labels.labels.PRODUCT_OPTIONS_SERVICE;
    this.bus.publish('product-options:editSuccess', success, product_edited_successfully);
  }

  private async getOptionData(productId: string, optionId: string): Promise<void> {
    const [option, product] = await Promise.all([
      this.documents.read(`${optionsPath(productId)}/${optionId}`),
      this.documents.read(`products/${productId}`),
    ]);
    const data = option && product && listItem(option).data;
    this.bus.publish('product-options:publishOptionData', data, product?.options ?? [], optionId);
  }
}

const optionsPath = (productId: string) => `products/${productId}/options` as const;
