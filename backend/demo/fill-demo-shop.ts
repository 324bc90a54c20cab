import type { Language } from '#domain/language/language';
import type { Address } from '#domain/user/address';
import type { ManagerPermissions } from '#domain/user/manager-permissions';
import { newUser } from '#domain/user/new-user';
import type { User } from '#domain/user/user';
import type { Store } from '../documents/store.ts';
import type { Transaction } from '../documents/transaction.ts';
import { houseAt, town } from '../places/town.ts';
import { fillCatalogue } from './fill-catalogue.ts';
import { fillHomePage } from './home-page.ts';
import { languages, offered } from './languages.ts';
import { demoPeople, type DemoPerson } from './people.ts';
import { settings, storeAddress } from './settings.ts';

/** Fills an empty shop, so that every screen has something to show. A shop that is in use stays as it is. */
export const fillDemoShop = (store: Store): Promise<void> =>
  store.transaction(async tx => {
    if (await tx.read('settings/environment')) return;
    for (const [path, data] of Object.entries(settings)) await tx.set(path, data);
    await addLanguages(tx);
    for (const person of Object.values<DemoPerson>(demoPeople)) await addPerson(person, tx);
    await tx.set(`features/managers/managersList/${demoPeople.manager.uid}`, managersRights);
    await addVendorsRecord(tx);
    await fillHomePage(await fillCatalogue(tx), tx);
  });

async function addLanguages(tx: Transaction): Promise<void> {
  for (const [place, [code, langName, englishName]] of languages.entries()) {
    const sortedAt = new Date(tx.now.getTime() + place * 60_000);
    const language: Language = {
      code,
      langName,
      englishName,
      isAdded: offered.includes(code),
      isDefault: code === 'en',
      sortedAt,
    };
    await tx.set(`languages/${code}`, language);
  }
}

async function addPerson(person: DemoPerson, tx: Transaction): Promise<void> {
  const { uid, name, phoneNo, role, homes = [] } = person;
  const addresses = homes.map((home, index) => addressOf(person, home, index, tx.now));
  const email = `${name.split(' ')[0]!.toLowerCase()}@example.com`;
  const user: User = {
    ...newUser({ name, email, phoneNo, loginMode: 'otp' }, tx.now),
    role,
    defaultAddress: addresses[0] ?? null,
    readTerms: true,
    accessByAdmin: true,
  };
  await tx.set(`users/${uid}`, user);
  for (const address of addresses) await tx.set(`users/${uid}/addresses/${address.id}`, address);
}

function addressOf(
  { name, phoneNo }: DemoPerson,
  [house, streetName]: readonly [number, string],
  index: number,
  now: Date,
): Address {
  const street = town.streets.find(({ name }) => name === streetName)!;
  return {
    id: `${house}-${streetName.toLowerCase().replaceAll(' ', '-')}`,
    name,
    phoneNo,
    address: `${house}, ${streetName}, ${street.area}`,
    city: town.name,
    state: town.state,
    stateCode: storeAddress.stateCode,
    pincode: street.pincode,
    // The newest stands first in the list.
    createdAt: new Date(now.getTime() - index * 60_000),
    defaultAddress: index === 0,
    ...houseAt(street, house),
  };
}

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

/** It bears the id of the vendor's user: that is how the shop knows whose it is. */
const addVendorsRecord = (tx: Transaction) => {
  const { uid, name, phoneNo } = demoPeople.vendor;
  const { lat, lng } = storeAddress;
  return tx.set(`features/multiVendor/vendors/${uid}`, {
    name,
    displayName: name,
    phone: phoneNo,
    active: true,
    createdAt: tx.now,
    regionId: '',
    vendorAddress: { lat, lng },
    approveAllProducts: true,
    showUserDetails: true,
    isExclusive: false,
    sections: [],
    categories: [],
    brands: [],
  });
};
