import type { Role } from '#domain/user/role';

/** No phone in India has a number that begins with 1, so that a message sent by mistake reaches nobody. */
const phone = (last: number) => `+9110000000${String(last).padStart(2, '0')}`;

export interface DemoPerson {
  uid: string;
  name: string;
  role: Role;
  phoneNo: string;
  /** Houses in the town's streets; the first is where orders go. */
  homes?: readonly (readonly [house: number, street: string])[];
}

/** One person of each role, and some shoppers whose names and addresses try out every screen's width. */
export const demoPeople = {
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
} as const satisfies Record<string, DemoPerson>;

const { administrator, manager, deliveryAgent, vendor, shopper } = demoPeople;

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
