import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import type { ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { UnconfirmedRequests } from '#app/platform/cloud/unconfirmed-requests';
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
  private readonly unconfirmed = new UnconfirmedRequests();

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
    this.reportFailures();
  }

  /** Stores a `sortedAt` between those of the product's new neighbors. Returns whether the write succeeded. */
  updateproductsPosition(productId: string, sortedAt: Date): Promise<boolean> {
    return this.errors.succeeds('product-service:updateproductsPosition', async () => {
      await this.documents.update(`products/${productId}`, { sortedAt });
      this.bus.publish('product:updateProductPostionSucess');
    });
  }

  private reportFailures(): void {
    const { bus, labels } = this;
    const texts = () => labels.labels.PRODUCT_SERVICE;
    bus.onFailure('product:addProduct', () =>
      bus.publish('product:addFailure', texts().failure, texts().product_not_added_successfully),
    );
    bus.onFailure('product:editProduct', () =>
      bus.publish('product:editFailure', texts().failure, texts().product_not_edited_successfully),
    );
    bus.onFailure('product:deleteProduct', () =>
      bus.publish('product:deleteFailure', texts().failure, texts().product_not_deleted_successfully),
    );
    bus.onFailure('product:makeProductCopies', () => bus.publish('product:makeProductCopiesFailure'));
  }

  private async addProduct(productId: string, edit: ProductEdit): Promise<void> {
    await this.saving.add(productLocation(productId), edit);
    const { success, product_added_successfully } = this.labels.labels.PRODUCT_SERVICE;
    this.bus.publish('product:addSuccess', success, product_added_successfully);
  }

  private async editProduct(productId: string, edit: ProductEdit): Promise<void> {
    await this.saving.edit(productLocation(productId), edit);
    const { success, product_edited_successfully } = this.labels.labels.PRODUCT_SERVICE;
    this.bus.publish('product:editSuccess', success, product_edited_successfully);
  }

  private async deleteProduct(productId: string): Promise<void> {
    await this.documents.delete(`products/${productId}`);
    const { success, product_deleted_successfully } = this.labels.labels.PRODUCT_SERVICE;
    this.bus.publish('product:deleteSuccess', success, product_deleted_successfully);
  }

  private async updateStatus(productId: string): Promise<void> {
    const product = await this.documents.read(`products/${productId}`);
    if (product) await this.documents.update(`products/${productId}`, { status: product.status !== true });
  }

  /** The copies become options of the product. */
  private async makeProductCopies(copies: number, product: ProductListItem): Promise<void> {
    const { success } = await this.unconfirmed.send([copies, product.id], requestId =>
      this.functions.call('products-makeCopies', { copies, product, requestId }),
    );
    if (!success) throw new ApiError('conflict');
    this.bus.publish('product:makeProductCopiesSuccess');
  }
}
