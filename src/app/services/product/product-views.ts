import { inject, Service } from '@angular/core';
import { change } from '#domain/cloud/values';
import { Documents } from '../../platform/cloud/documents.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';
import { Store } from '../../platform/store/store.ts';

/** What people have looked at, for the shop's own figures. */
@Service()
export class ProductViews {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(Store);

  /** Of a guest the shop knows nothing. */
  saveAnalytics(productId: string): Promise<void> {
    return this.errors.guard('product-service:saveAnalytics', async () => {
      const uid = await this.store.get('uid');
      if (!uid) return;
      const path = `users/${uid}/analytics/products/data/${productId}`;
      await this.documents.set(path, { lastAccessAt: change.now, source: 'app' });
    });
  }
}
