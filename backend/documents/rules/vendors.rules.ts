import type { Vendor } from '#domain/vendor/vendor';
import { isAdmin } from '../caller.ts';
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
} satisfies Rules<Vendor, 'whole' | 'shown to all'>;
