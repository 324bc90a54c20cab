import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import type { MultiVendorSettings, Vendor } from '#domain/vendor/vendor';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';

const feature = 'features/multiVendor';
const vendors = `${feature}/vendors`;

/** The sellers' records, and whether there are several sellers at all. */
@Service()
export class VendorAdministration {
  private readonly bus = serviceBus('vendor-service');
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('vendor:saveVendor', vendor => this.saveVendor(vendor));
    bus.on('vendor:deleteVendor', vendorId => this.deleteVendor(vendorId));
    bus.on('vendor:toggleMultiVendorActive', async active => {
      await documents.merge(feature, { active });
      bus.publish('vendor:multiVendorActiveChanged');
    });
    bus.on('vendor:getActiveStatus', async () =>
      bus.publish('vendor:publishActiveStatus', await documents.read<MultiVendorSettings>(feature)),
    );
    bus.on('vendor:getAllVendors', async () =>
      bus.publish(
        'vendor:publishAllVendors',
        await documents.list<Vendor>(vendors, newestFirst('createdAt')),
      ),
    );
    bus.on('vendor:getAllActiveVendors', async () =>
      bus.publish(
        'vendor:publishAllActiveVendors',
        await documents.list<Vendor>(vendors, { where: [['active', '==', true]] }),
      ),
    );
  }

  /** Whoever was saved last stands first in the list. */
  private async saveVendor({ id, ...vendor }: Vendor & { id?: string }): Promise<void> {
    const path = `${vendors}/${id || this.documents.newId()}`;
    await this.documents.set(path, { ...vendor, createdAt: fieldOp.now });
    this.bus.publish('vendor:vendorSaved');
    this.bus.publish('vendor:getAllVendors');
  }

  private async deleteVendor(vendorId: string): Promise<void> {
    await this.documents.delete(`${vendors}/${vendorId}`);
    this.bus.publish('vendor:vendorDeleted');
    this.bus.publish('vendor:getAllVendors');
  }
}
