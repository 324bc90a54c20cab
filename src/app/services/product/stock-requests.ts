import { inject, Service } from '@angular/core';
import { getProductPath } from '#domain/cart/product-path';
import { fieldOp } from '#domain/cloud/values';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** Back-in-stock notification requests. */
@Service()
export class StockRequests {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);

  /** Returns whether the request was saved. `parentId` is the parent product's id for an option, and empty otherwise. */
  notifyProduct({ id, parentId }: { id: string; parentId: string }): Promise<boolean> {
    return this.errors.succeeds('product-service:notifyProduct', async () => {
      const uid = await this.store.get('uid');
      if (!uid) throw new Error('A stock notification requires a signed-in user');
      const product = getProductPath({ productId: id, parentProductId: parentId });
      await this.documents.set(`${product}/notifications/${uid}`, { createdAt: fieldOp.now });
    });
  }
}
