import type { Address } from '#domain/user/address';
import type { ManagerPermissions } from '#domain/user/manager-permissions';
import { newUser } from '#domain/user/new-user';
import type { Role } from '#domain/user/role';
import type { User } from '#domain/user/user';
import { houseAt, town } from '#backend/integrations/maps/fake/town';
import { placeIn, type Records } from './records.ts';
import { codeOf } from './states.ts';

/** No phone in India has a number that begins with 1, so that a message sent by mistake reaches nobody. */
const phone = (last: number) => `+9110000000${String(last).padStart(2, '0')}`;

export interface DemoUser {
  uid: string;
  name: string;
  role: Role;
  phoneNo: string;
  /** Houses in the town's streets; the first is where orders go. */
  homes?: readonly (readonly [house: number, street: string])[];
}

/** One person of each role, and some shoppers whose names and addresses try out every screen's width. */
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
    homes: [
      [12, 'Princess Street'],
      [48, 'Infopark Road'],
    ],
  },
  shopperWithLongName: {
    uid: 'demo-shopper-2',
    name: 'Lakshmi Venkataraman Subramaniam Iyer',
    role: 'user',
    phoneNo: phone(6),
    homes: [[107, 'Sahodaran Ayyappan Road']],
  },
  shopperWithoutAddress: { uid: 'demo-shopper-3', name: 'Bo', role: 'user', phoneNo: phone(7) },
} as const satisfies Record<string, DemoUser>;

const { administrator, manager, deliveryAgent, vendor, shopper } = demoUsers;

/** For whoever starts the demo shop. */
export const howToSignIn = [
  'Sign in as one of these people; the code that goes to their phone appears here:',
  ...Object.entries({
    administrator,
    manager,
    'delivery agent': deliveryAgent,
    vendor,
    shopper,
  }).map(([role, { phoneNo }]) => `  ${role.padEnd(15)} ${phoneNo.slice(3)}`),
].join('\n');

const managersRights: ManagerPermissions = {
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
  ...Object.assign({}, ...Object.values<DemoUser>(demoUsers).map(person => recordsOf(person, now))),
  [`features/managers/managersList/${manager.uid}`]: managersRights,
});

function recordsOf(person: DemoUser, now: Date): Records {
  const { uid, name, phoneNo, role } = person;
  const addresses = addressesOf(person, now);
  const email = `${name.split(' ')[0]!.toLowerCase()}@example.com`;
  const user: User = {
    ...newUser({ name, email, phoneNo, loginMode: 'otp' }, now),
    role,
    defaultAddress: addresses[0] ?? null,
    readTerms: true,
    accessByAdmin: true,
  };
  return {
    [`users/${uid}`]: user,
    ...Object.fromEntries(addresses.map(address => [`users/${uid}/addresses/${address.id}`, address])),
  };
}

/** The newest stands first in the list. */
export const addressesOf = (person: DemoUser, now: Date): readonly Address[] =>
  (person.homes ?? []).map((home, index) => addressOf(person, home, index === 0, placeIn(now, index)));

function addressOf(
  { name, phoneNo }: DemoUser,
  [house, streetName]: readonly [number, string],
  defaultAddress: boolean,
  createdAt: Date,
): Address {
  const street = town.streets.find(({ name }) => name === streetName)!;
  return {
    id: `${house}-${streetName.toLowerCase().replaceAll(' ', '-')}`,
    name,
    phoneNo,
    address: `${house}, ${streetName}, ${street.area}`,
    city: town.name,
    state: town.state,
    stateCode: codeOf(town.state),
    pincode: street.pincode,
    createdAt,
    defaultAddress,
    ...houseAt(street, house),
  };
}
