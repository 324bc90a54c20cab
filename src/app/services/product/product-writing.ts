import { inject, Service } from '@angular/core';
import type { Product } from '#domain/product/product';
import { serviceBus } from '../../bus/service-bus.ts';
import { Documents } from '../../platform/cloud/documents.ts';

/** What administrators and vendors do with products. */
@Service()
export class ProductWriting {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:updateStatus', productId => this.updateStatus(productId));
  }

  private async updateStatus(productId: string): Promise<void> {
    const product = await this.documents.read<Product>(`products/${productId}`);
    if (product) await this.documents.update(`products/${productId}`, { status: product.status !== true });
  }
}
