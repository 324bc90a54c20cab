import { inject, Service } from '@angular/core';
import { fieldOp } from '#domain/cloud/values';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** What people have looked at, for the shop's own figures. */
@Service()
export class ProductViews {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);

  /** Of a guest the shop knows nothing. */
  saveAnalytics(productId: string): Promise<void> {
    return this.errors.guard('product-service:saveAnalytics', async () => {
      const uid = await this.store.get('uid');
      if (!uid) return;
      const path = `users/${uid}/analytics/products/data/${productId}`;
      await this.documents.set(path, { lastAccessAt: fieldOp.now, source: 'app' });
    });
  }
}
