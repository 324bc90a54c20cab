import { inject, Service } from '@angular/core';
import { fieldOp } from '#domain/cloud/values';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** Records product views for analytics. */
@Service()
export class ProductViews {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);

  /** Views by guests are not recorded. */
  saveAnalytics(productId: string): Promise<void> {
    return this.errors.guard('product-service:saveAnalytics', async () => {
      const uid = await this.store.get('uid');
      if (!uid) return;
      const path = `users/${uid}/analytics/products/data/${productId}` as const;
      await this.documents.set(path, { lastAccessAt: fieldOp.now, source: 'app' });
    });
  }
}
