import type { Vendor } from '#domain/vendor/vendor';
import { isAdmin, type Caller } from '../caller.ts';
import type { Created, Updated } from '../change.ts';
import { changesFit, keepOthers } from './fields.ts';
import { flag, richText, moment, text } from './forms.ts';
import type { Rules } from './rules.ts';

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
  name: text,
  phone: text,
  email: text,
  details: richText,
  active: flag,
  createdAt: moment,
};

const saveForm = (caller: Caller, change: Created<Vendor> | Updated<Vendor>) => {
  keepOthers(change, onTheForm);
  return isAdmin(caller) && changesFit(change, onTheForm);
};

/** features/multiVendor/vendors/{uid}: vendors read their own record also while not active. */
export const vendorsRules = {
  view: (caller, [uid]) => (isAdmin(caller) || uid === caller.uid ? 'whole' : 'shown to all'),
  show: (vendor, view) => {
    if (view === 'whole') return vendor;
    const shown = { ...vendor };
    for (const field of betweenShopAndVendor) delete shown[field];
    return shown;
  },
  hidden: view => (view === 'whole' ? [] : betweenShopAndVendor),
  create: saveForm,
  update: (caller, change) =>
    caller.role === 'vendor' && caller.uid === change.ids[0]
      ? changesFit(change, { activeByVendor: flag })
      : saveForm(caller, change),
  delete: isAdmin,
} satisfies Rules<Vendor, 'whole' | 'shown to all'>;
