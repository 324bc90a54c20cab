import type { WithId } from '#domain/cloud/values';
import type { MultiVendorSettings, Vendor } from '#domain/vendor/vendor';

export interface VendorTopics {
  /** A vendor without an id is a new one. With `changes`, only those fields of a stored vendor are written. */
  'vendor:saveVendor': [vendor: Vendor & { id?: string }, changes?: Partial<Vendor>];
  'vendor:vendorSaved': [];
  'vendor:toggleMultiVendorActive': [active: boolean];
  'vendor:multiVendorActiveChanged': [];
  'vendor:getActiveStatus': [];
  'vendor:publishActiveStatus': [status: MultiVendorSettings];
  'vendor:getAllVendors': [];
  'vendor:publishAllVendors': [vendors: WithId<Vendor>[]];
  'vendor:deleteVendor': [vendorId: string];
  'vendor:vendorDeleted': [];
  'vendor:getAllActiveVendors': [];
  'vendor:publishAllActiveVendors': [vendors: WithId<Vendor>[]];
}
