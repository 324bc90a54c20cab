import { inject, Service, signal } from '@angular/core';
import type { Listed } from '#domain/cloud/values';
import type { Vendor } from '#domain/vendor/vendor';
import { Documents } from '../../platform/cloud/documents.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';
import { Store } from '../../platform/store/store.ts';
import { oneSeller } from './vendor-settings.ts';

@Service()
export class VendorService {
  readonly vendorSettings = signal(oneSeller);

  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(Store);

  /** Without an id, the record of the vendor who is signed in. */
  getVendorData(vendorId?: string): Promise<Listed<Vendor> | undefined> {
    return this.errors.guard('vendor-service:getVendorData', async () => {
      const id = vendorId ?? (await this.store.get('uid'));
      return this.documents.read<Vendor>(`features/multiVendor/vendors/${id}`);
    });
  }
}
