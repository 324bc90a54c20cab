import type { Vendor } from '#domain/vendor/vendor';
import { isAdmin, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, preserveOtherFields } from '#backend/engine/access/field-rules';
import { isBoolean, isRichText, isDate, isText } from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';

/** How the shop reaches its vendors, and what it has agreed with them. */
const betweenShopAndVendor: readonly (keyof Vendor)[] = [
  'activeByVendor',
  'approveAllProducts',
  'brands',
  'categories',
  'details',
  'email',
  'phone',
  'showUserDetails',
];

const onTheForm = {
  name: isText,
  phone: isText,
  email: isText,
  details: isRichText,
  active: isBoolean,
  createdAt: isDate,
};

const saveForm = (caller: Caller, change: Created<Vendor> | Updated<Vendor>) => {
  preserveOtherFields(change, onTheForm);
  return isAdmin(caller) && changesAreValid(change, onTheForm);
};

/** features/multiVendor/vendors/{uid}: vendors read their own record also while not active. */
export const vendorsRules = {
  view: (caller, [uid]) => (isAdmin(caller) || uid === caller.uid ? 'whole' : 'shown to all'),
  project: (vendor, view) => {
    if (view === 'whole') return vendor;
    const shown = { ...vendor };
    for (const field of betweenShopAndVendor) delete shown[field];
    return shown;
  },
  hiddenFields: view => (view === 'whole' ? [] : betweenShopAndVendor),
  create: saveForm,
  update: (caller, change) =>
    caller.role === 'vendor' && caller.uid === change.ids[0]
      ? changesAreValid(change, { activeByVendor: isBoolean })
      : saveForm(caller, change),
  delete: isAdmin,
} satisfies Rules<Vendor, 'whole' | 'shown to all'>;
