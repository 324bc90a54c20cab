import { ApiError } from '#domain/cloud/api-error';
import type { Vendor } from '#domain/vendor/vendor';
import type { VendorOrder } from '#domain/vendor/vendor-order';
import { isAdmin, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, preserveOtherFields } from '#backend/engine/access/field-rules';
import type { RecordShape } from '#backend/engine/access/record-shape';
import {
  isAmount,
  isBoolean,
  isDate,
  isNumber,
  isRichText,
  isText,
  listOf,
  objectWith,
  optional,
} from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';
import type { Transaction } from '#backend/engine/store/transaction';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';
import { areSections } from '../content/pages.shape.ts';

/** Contact details and contract terms, visible only to admins and the vendor. */
const privateFields: readonly (keyof Vendor)[] = [
  'activeByVendor',
  'approveAllProducts',
  'brands',
  'categories',
  'details',
  'email',
  'phone',
  'showUserDetails',
];

const editableFields = {
  name: isText,
  phone: isText,
  email: isText,
  details: isRichText,
  active: isBoolean,
  createdAt: isDate,
};

const validateAdminSave = (caller: Caller, change: Created<Vendor> | Updated<Vendor>) => {
  preserveOtherFields(change, editableFields);
  return isAdmin(caller) && changesAreValid(change, editableFields);
};

/** Each time, a job updates all products of the vendor. Dozens at once would delay everybody's invoices and notifications. */
const switchesPerVendor = new SharedRateLimiter('vendorSwitches', 20, minutes(60));

/** Vendors can close and reopen their own store. */
async function switchOwnStore(caller: Caller, change: Updated<Vendor>, tx: Transaction): Promise<boolean> {
  if (!changesAreValid(change, { activeByVendor: isBoolean })) return false;
  if (!(await switchesPerVendor.tryConsume(tx, caller.uid))) throw new ApiError('too-many');
  return true;
}

/** features/multiVendor/vendors/{uid}: vendors can read their own document even while inactive. */
export const vendorsRules = {
  view: (caller, [uid]) => (isAdmin(caller) || uid === caller.uid ? 'full' : 'public'),
  project: (vendor, view) => {
    if (view === 'full') return vendor;
    const publicFields = { ...vendor };
    for (const field of privateFields) delete publicFields[field];
    return publicFields;
  },
  hiddenFields: view => (view === 'full' ? [] : privateFields),
  create: validateAdminSave,
  update: (caller, change, tx) =>
    caller.role === 'vendor' && caller.uid === change.ids[0]
      ? switchOwnStore(caller, change, tx)
      : validateAdminSave(caller, change),
  delete: isAdmin,
} satisfies Rules<Vendor, 'full' | 'public'>;

/** With the fields that only the vendor or the command line writes. */
export const vendorShape: RecordShape<Vendor> = {
  fields: {
    ...editableFields,
    displayName: isText,
    activeByVendor: isBoolean,
    isExclusive: isBoolean,
    regionId: isText,
    image: objectWith({ url: isText, mob: optional(isText) }),
    vendorAddress: objectWith({ lat: optional(isNumber), lng: optional(isNumber) }),
    sections: areSections,
    showUserDetails: isBoolean,
    approveAllProducts: isBoolean,
    categories: listOf(isText, 10_000),
    brands: listOf(isText, 10_000),
    appointmentSlotLimit: isAmount,
  },
  mandatory: ['name', 'active'],
};

/** features/multiVendor/vendors/{uid}/orders/{id} */
export const vendorOrdersRules = {
  view: (caller, [uid]) => (caller.role === 'vendor' && caller.uid === uid) || undefined,
} satisfies Rules<VendorOrder>;
