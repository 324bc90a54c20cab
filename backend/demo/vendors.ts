import type { Product } from '#domain/product/product';
import type { Section } from '#domain/page/section';
import type { Vendor } from '#domain/vendor/vendor';
import { houseAt, town } from '#backend/integrations/maps/fake/town';
import { demoUsers } from './users.ts';
import { pictureOf } from './pictures/urls.ts';
import { placeIn, type Records } from './records.ts';

interface Seller {
  name: string;
  phone: string;
  picture: string;
  details: string;
  /** The parts of the catalogue whose goods are theirs. */
  sells: readonly string[];
  street: string;
  region: string;
}

/** By the ids of their accounts; only the first can sign in. */
const sellers: Readonly<Record<string, Seller>> = {
  [demoUsers.vendor.uid]: {
    name: demoUsers.vendor.name,
    phone: demoUsers.vendor.phoneNo,
    picture: '🌶️',
    details: 'Spices and oil from the hills, ground in Mattancherry.',
    sells: ['Spices and oil'],
    street: 'Pepper Street',
    region: 'west',
  },
  'marari-landing': {
    name: 'Marari Landing',
    phone: '+911000000021',
    picture: '🐟',
    details: 'Eleven boats and one ice machine.',
    sells: ['Fish'],
    street: 'Ferry Road',
    region: 'city',
  },
  'green-thumb': {
    name: 'Green Thumb Nursery',
    phone: '+911000000022',
    picture: '🪴',
    details: 'Everything that grows, and advice until it does.',
    sells: ['Plants and flowers'],
    street: 'Garden Road',
    region: 'city',
  },
  'little-theatre': {
    name: 'Little Theatre Toys',
    phone: '+911000000023',
    picture: '🧸',
    details: 'Wood, paper and cloth, and nothing that beeps.',
    sells: ['Toys and games'],
    street: 'Burgher Street',
    region: 'west',
  },
};

export const vendorIds = Object.keys(sellers);

export function vendorOf(part: string): Partial<Product> {
  const [vendorId, seller] = Object.entries(sellers).find(([, { sells }]) => sells.includes(part)) ?? [];
  return seller
    ? { vendorId: vendorId!, vendorName: seller.name, inactiveByVendor: false, approved: true }
    : { vendorId: '' };
}

/** `pages`: the sections of those who have a page of their own. */
export const vendors = (now: Date, pages: Readonly<Record<string, readonly Section[]>>): Records =>
  Object.fromEntries(
    Object.entries(sellers).map(
      ([id, { name, phone, picture, details, street, region }], index): [string, Vendor] => [
        `features/multiVendor/vendors/${id}`,
        {
          name,
          displayName: name,
          phone,
          email: `${id}@example.com`,
          details,
          image: pictureOf(picture),
          active: true,
          createdAt: placeIn(now, index),
          regionId: region,
          vendorAddress: houseAt(
            town.streets.find(({ name }) => name === street)!,
            5,
          ),
          approveAllProducts: true,
          showUserDetails: true,
          isExclusive: false,
          sections: pages[id] ?? [],
          categories: [],
          brands: [],
        },
      ],
    ),
  );
