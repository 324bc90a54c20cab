import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';
import type { ManagerPermissions } from '#domain/user/manager-permissions';
import { newUser } from '#domain/user/new-user';
import type { Role } from '#domain/user/role';
import type { User } from '#domain/user/user';
import { housePosition, town } from '#backend/integrations/maps/fake/town';
import { buildMembership, wishlistRecords } from './loyalty.ts';
import { sortTimestamp, type Records } from './records.ts';
import { findStateCode } from '#backend/modules/settings/states';

/** Indian mobile numbers never start with 1, so an SMS sent by mistake reaches no one. */
const phone = (last: number) => `+9110000000${String(last).padStart(2, '0')}`;

export interface DemoUser {
  uid: string;
  name: string;
  role: Role;
  phoneNo: string;
  /** By default true. Otherwise the user has signed up with Google, and only entered the number. */
  isPhoneVerified?: boolean;
  /** Addresses in the sandbox town. The first is the default delivery address. */
  addresses?: readonly (readonly [house: number, street: string])[];
}

/** One user per role, plus shoppers with very long and very short names to test layouts. */
export const demoUsers = {
  administrator: { uid: 'demo-administrator', name: 'Meera Nair', role: 'admin', phoneNo: phone(1) },
  manager: { uid: 'demo-manager', name: 'Thomas Kurian', role: 'manager', phoneNo: phone(2) },
  deliveryAgent: { uid: 'demo-agent', name: 'Rahul Das', role: 'deliveryAgent', phoneNo: phone(3) },
  vendor: { uid: 'demo-vendor', name: 'Fathima Spices', role: 'vendor', phoneNo: phone(4) },
  shopper: {
    uid: 'demo-shopper',
    name: 'Asha Menon',
    role: 'user',
    phoneNo: phone(5),
    addresses: [
      [12, 'Princess Street'],
      [48, 'Infopark Road'],
    ],
  },
  shopperWithLongName: {
    uid: 'demo-shopper-2',
    name: 'Lakshmi Venkataraman Subramaniam Iyer',
    role: 'user',
    phoneNo: phone(6),
    addresses: [[107, 'Sahodaran Ayyappan Road']],
  },
  shopperWithoutAddress: {
    uid: 'demo-shopper-3',
    name: 'Bo',
    role: 'user',
    phoneNo: phone(7),
    isPhoneVerified: false,
  },
} as const satisfies Record<string, DemoUser>;

const { administrator, manager, deliveryAgent, vendor, shopper, shopperWithLongName } = demoUsers;

/** Printed to the console when the demo shop starts. */
export const signInInstructions = [
  'To sign in, enter one of these phone numbers. The code appears here.',
  ...Object.entries({
    administrator,
    manager,
    'delivery agent': deliveryAgent,
    vendor,
    shopper,
    'shopper with a delivery under way': shopperWithLongName,
  }).map(([role, { phoneNo }]) => `  ${role.padEnd(34)} ${phoneNo.slice(3)}`),
].join('\n');

const managerPermissions: ManagerPermissions = {
  active: true,
  permissions: [
    'admin-home',
    'admin-orders',
    'dashboard',
    'admin-categories',
    'all-brands',
    'admin-products',
    'admin-allusers',
    'profile',
  ],
};

export const userRecords = (now: Date): Records => ({
  ...Object.fromEntries(
    Object.values<DemoUser>(demoUsers).flatMap(demoUser => Object.entries(buildUserRecords(demoUser, now))),
  ),
  [`features/managers/managersList/${manager.uid}`]: managerPermissions,
  ...wishlistRecords(shopper.uid),
});

function buildUserRecords(demoUser: DemoUser, now: Date): Records {
  const { uid, name, phoneNo, role, isPhoneVerified = true } = demoUser;
  const addresses = buildAddresses(demoUser, now);
  const email = `${name.split(' ')[0]!.toLowerCase()}@example.com`;
  const user: User = {
    ...newUser({ name, email, phoneNo, loginMode: isPhoneVerified ? 'otp' : 'google' }, now),
    role,
    defaultAddress: addresses[0] ?? null,
    ...(uid === demoUsers.shopperWithLongName.uid && { subRole: 'reseller' }),
    ...(uid === demoUsers.shopperWithoutAddress.uid && { membership: buildMembership(now) }),
    readTerms: true,
    isPhoneVerified,
    accessByAdmin: true,
  };
  return {
    [`users/${uid}`]: user,
    ...Object.fromEntries(addresses.map(address => [`users/${uid}/addresses/${address.id}`, address])),
  };
}

/** Returns the user's addresses, newest first. */
export const buildAddresses = (demoUser: DemoUser, now: Date): readonly WithId<Address>[] =>
  (demoUser.addresses ?? []).map((address, index) =>
    buildAddress(demoUser, address, index === 0, sortTimestamp(now, index)),
  );

function buildAddress(
  { name, phoneNo }: DemoUser,
  [house, streetName]: readonly [number, string],
  defaultAddress: boolean,
  createdAt: Date,
): WithId<Address> {
  const street = town.streets.find(({ name }) => name === streetName)!;
  return {
    id: `${house}-${streetName.toLowerCase().replaceAll(' ', '-')}`,
    name,
    phoneNo,
    address: `${house}, ${streetName}, ${street.area}`,
    city: town.name,
    state: town.state,
    stateCode: findStateCode(town.state),
    pincode: street.pincode,
    createdAt,
    defaultAddress,
    ...housePosition(street, house),
  };
}
