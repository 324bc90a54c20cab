import { inject, Service } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { productLocation, ProductSaving, type ProductEdit } from './product-saving.ts';

/** Product management for admins and vendors. */
@Service()
export class ProductAdministration {
  private readonly bus = serviceBus('product-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);
  private readonly saving = inject(ProductSaving);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('product:addProduct', (product, newImages, barcode, productId = this.documents.newId()) =>
      this.addProduct(productId, { product, newImages, barcode, replacesImages: true }),
    );
    bus.on('product:editProduct', (product, productId, newImages, barcode, replacesImages) =>
      this.editProduct(productId, { product, newImages, barcode, replacesImages }),
    );
    bus.on('product:deleteProduct', productId => this.deleteProduct(productId));
    bus.on('product:updateStatus', productId => this.updateStatus(productId));
    bus.on('product:makeProductCopies', (copies, product) => this.makeProductCopies(copies, product));
  }

  /** Stores a `sortedAt` between those of the product's new neighbors. Returns whether the write succeeded. */
  updateproductsPosition(productId: string, sortedAt: Date): Promise<boolean> {
    return this.errors.succeeds('product-service:updateproductsPosition', async () => {
      await this.documents.update(`products/${productId}`, { sortedAt });
      this.bus.publish('product:updateProductPostionSucess');
    });
  }

  private async addProduct(productId: string, edit: ProductEdit): Promise<void> {
    const isAdded = await this.errors.succeeds('product-service:addProduct', () =>
      this.saving.add(productLocation(productId), edit),
    );
    const { success, failure, ...texts } = this.labels.labels.PRODUCT_SERVICE;
    if (isAdded) this.bus.publish('product:addSuccess', success, texts.product_added_successfully);
    else this.bus.publish('product:addFailure', failure, texts.product_not_added_successfully);
  }

  private async editProduct(productId: string, edit: ProductEdit): Promise<void> {
    const isSaved = await this.errors.succeeds('product-service:editProduct', () =>
      this.saving.edit(productLocation(productId), edit),
    );
    const { success, failure, ...texts } = this.labels.labels.PRODUCT_SERVICE;
    if (isSaved) this.bus.publish('product:editSuccess', success, texts.product_edited_successfully);
    else this.bus.publish('product:editFailure', failure, texts.product_not_edited_successfully);
  }

  private async deleteProduct(productId: string): Promise<void> {
    const isDeleted = await this.errors.succeeds('product-service:deleteProduct', () =>
      this.documents.delete(`products/${productId}`),
    );
    const { success, failure, ...texts } = this.labels.labels.PRODUCT_SERVICE;
    if (isDeleted) this.bus.publish('product:deleteSuccess', success, texts.product_deleted_successfully);
    else this.bus.publish('product:deleteFailure', failure, texts.product_not_deleted_successfully);
  }

  private async updateStatus(productId: string): Promise<void> {
    const product = await this.documents.read(`products/${productId}`);
    if (product) await this.documents.update(`products/${productId}`, { status: product.status !== true });
  }

  /** The copies become options of the product. */
  private async makeProductCopies(copies: number, product: ProductListItem): Promise<void> {
    const result = await this.errors.guard('product-service:makeProductCopies', () =>
      this.functions.call('products-makeCopies', { copies, product }),
    );
    if (result?.success === true) this.bus.publish('product:makeProductCopiesSuccess');
    else this.bus.publish('product:makeProductCopiesFailure');
  }
}
