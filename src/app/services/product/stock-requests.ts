import { inject, Service } from '@angular/core';
import { change } from '#domain/cloud/values';
import { Documents } from '../../platform/cloud/documents.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';
import { Store } from '../../platform/store/store.ts';

/** Shoppers who want to hear when something is in stock again. */
@Service()
export class StockRequests {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(Store);

  /** Of an option with the id of its product, otherwise with an empty one. */
  notifyProduct({ id, parentId }: { id: string; parentId: string }): Promise<void> {
    return this.errors.guard('product-service:notifyProduct', async () => {
      const product = parentId ? `products/${parentId}/options/${id}` : `products/${id}`;
      const path = `${product}/notifications/${await this.store.get('uid')}`;
      await this.documents.set(path, { createdAt: change.now });
    });
  }
}
