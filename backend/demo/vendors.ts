import type { Product } from '#domain/product/product';
import type { Section } from '#domain/page/section';
import type { Vendor } from '#domain/vendor/vendor';
import { applyVendorStatus, type VendorStatusChange } from '#domain/vendor/vendor-order';
import type { Transaction } from '#backend/engine/store/transaction';
import { housePosition, town } from '#backend/integrations/maps/fake/town';
import { brandIds, findCategoryIds } from './catalog.ts';
import { demoUsers } from './users.ts';
import { emojiImage } from './images/urls.ts';
import { sortTimestamp, type Records } from './records.ts';

interface DemoVendor {
  name: string;
  phone: string;
  emoji: string;
  details: string;
  /** The subcategories whose products belong to this vendor. */
  sells: readonly string[];
  street: string;
  region: string;
}

/** Keyed by uid. Only the first vendor has a user and can sign in. */
const demoVendors: Readonly<Record<string, DemoVendor>> = {
  [demoUsers.vendor.uid]: {
    name: demoUsers.vendor.name,
    phone: demoUsers.vendor.phoneNo,
    emoji: '🌶️',
    details: 'Spices and oil from the hills, ground in Mattancherry.',
    sells: ['Spices and oil'],
    street: 'Pepper Street',
    region: 'west',
  },
  'marari-landing': {
    name: 'Marari Landing',
    phone: '+911000000021',
    emoji: '🐟',
    details: 'Eleven boats and one ice machine.',
    sells: ['Fish'],
    street: 'Ferry Road',
    region: 'city',
  },
  'green-thumb': {
    name: 'Green Thumb Nursery',
    phone: '+911000000022',
    emoji: '🪴',
    details: 'Everything that grows, and advice until it does.',
    sells: ['Plants and flowers'],
    street: 'Garden Road',
    region: 'city',
  },
  'little-theatre': {
    name: 'Little Theatre Toys',
    phone: '+911000000023',
    emoji: '🧸',
    details: 'Wood, paper and cloth, and nothing that beeps.',
    sells: ['Toys and games'],
    street: 'Burgher Street',
    region: 'west',
  },
};

export const vendorIds = Object.keys(demoVendors);

export function vendorFields(category: string): Partial<Product> {
  const [vendorId, vendor] =
    Object.entries(demoVendors).find(([, { sells }]) => sells.includes(category)) ?? [];
  return vendor
    ? { vendorId: vendorId!, vendorName: vendor.name, inactiveByVendor: false, approved: true }
    : { vendorId: '' };
}

/** Applies the demo vendor's report to the stored order at `path`. */
export async function seedVendorReport(
  path: `orders/${string}`,
  report: VendorStatusChange,
  tx: Transaction,
): Promise<void> {
  const order = (await tx.read(path))!;
  await tx.update(path, applyVendorStatus(order, demoUsers.vendor.uid, report));
}

/** `pages` maps a vendor id to the sections of that vendor's page, if it has one. */
export const vendorRecords = (now: Date, pages: Readonly<Record<string, readonly Section[]>>): Records =>
  Object.fromEntries(
    Object.entries(demoVendors).map(
      ([id, { name, phone, emoji, details, sells, street, region }], index): [string, Vendor] => [
        `features/multiVendor/vendors/${id}`,
        {
          name,
          displayName: name,
          phone,
          email: `${id}@example.com`,
          details,
          image: emojiImage(emoji),
          active: true,
          createdAt: sortTimestamp(now, index),
          regionId: region,
          vendorAddress: housePosition(
            town.streets.find(({ name }) => name === street)!,
            5,
          ),
          approveAllProducts: true,
          showUserDetails: true,
          isExclusive: false,
          sections: pages[id] ?? [],
          categories: sells.flatMap(findCategoryIds),
          brands: brandIds,
        },
      ],
    ),
  );
