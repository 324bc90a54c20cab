import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import { readSettings } from '#domain/settings/read-settings';
import type { Vendor } from '#domain/vendor/vendor';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';

const FEATURE_PATH = 'features/multiVendor';
const VENDORS_PATH = `${FEATURE_PATH}/vendors`;

/** Vendor management for admins, including the multi-vendor switch. */
@Service()
export class VendorAdministration {
  private readonly bus = serviceBus('vendor-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('vendor:saveVendor', (vendor, changes) => this.saveVendor(vendor, changes));
    bus.on('vendor:deleteVendor', vendorId => this.deleteVendor(vendorId));
    bus.on('vendor:toggleMultiVendorActive', async active => {
      await documents.merge(FEATURE_PATH, { active });
      await this.config.getEnvFromDB(); // the server may have set the feature's flag
      bus.publish('vendor:multiVendorActiveChanged');
    });
    bus.on('vendor:getActiveStatus', async () =>
      bus.publish('vendor:publishActiveStatus', await readSettings(documents, FEATURE_PATH)),
    );
    bus.on('vendor:getAllVendors', async () =>
      bus.publish('vendor:publishAllVendors', await documents.list(VENDORS_PATH, newestFirst('createdAt'))),
    );
    bus.on('vendor:getAllActiveVendors', async () =>
      bus.publish(
        'vendor:publishAllActiveVendors',
        await documents.list(VENDORS_PATH, { where: [['active', '==', true]] }),
      ),
    );
  }

  /** Resets `createdAt`, so the most recently saved vendor is listed first. */
  private async saveVendor(
    { id, ...vendor }: Vendor & { id?: string },
    changes?: Partial<Vendor>,
  ): Promise<void> {
    const path = `${VENDORS_PATH}/${id || this.documents.newId()}` as const;
    const createdAt = fieldOp.now;
    await (changes
      ? this.documents.update(path, { ...changes, createdAt })
      : this.documents.set(path, { ...vendor, createdAt }));
    this.bus.publish('vendor:vendorSaved');
    this.bus.publish('vendor:getAllVendors');
  }

  private async deleteVendor(vendorId: string): Promise<void> {
    await this.documents.delete(`${VENDORS_PATH}/${vendorId}`);
    this.bus.publish('vendor:vendorDeleted');
    this.bus.publish('vendor:getAllVendors');
  }
}
