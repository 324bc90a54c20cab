import { inject, Service } from '@angular/core';
import { fieldOp } from '#domain/cloud/values';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** Shoppers who want to hear when something is in stock again. */
@Service()
export class StockRequests {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);

  /** Of an option with the id of its product, otherwise with an empty one. */
  notifyProduct({ id, parentId }: { id: string; parentId: string }): Promise<void> {
    return this.errors.guard('product-service:notifyProduct', async () => {
      const product = parentId ? `products/${parentId}/options/${id}` : `products/${id}`;
      const path = `${product}/notifications/${await this.store.get('uid')}`;
      await this.documents.set(path, { createdAt: fieldOp.now });
    });
  }
}
