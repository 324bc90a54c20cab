import { isDeepStrictEqual } from 'node:util';
import { newUser } from '#domain/user/new-user';
import type { Role } from '#domain/user/role';
import { defaultPicture, signInModes, type User } from '#domain/user/user';
import { isAdmin, hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import type { Transaction } from '#backend/engine/store/transaction';
import { changesAreValid, type FieldValidators } from '#backend/engine/access/field-rules';
import {
  isBoolean,
  listOf,
  isDate,
  isNumber,
  oneOf,
  nullable,
  isObject,
  isText,
} from '#backend/engine/access/validators';
import { canManageUser } from './can-manage-user.ts';
import type { Rules } from '#backend/engine/access/rules';

type View = 'own' | 'everybody' | 'deliveryAgents';

const pagesWithPeople = ['admin-allusers', 'admin-home', 'product-subscriptions'];

/** users/{uid} */
export const usersRules = {
  view: (caller, [uid]) => {
    if (uid === caller.uid) return 'own';
    if (pagesWithPeople.some(page => hasPermission(caller, page))) return 'everybody';
    return hasPermission(caller, 'admin-orders') ? 'deliveryAgents' : undefined;
  },
  scope: view => (view === 'deliveryAgents' ? [['role', '==', 'deliveryAgent']] : []),
  project: (user, view) => (view === 'own' ? user : { ...user, deviceTokens: undefined }),
  hiddenFields: view => (view === 'own' ? [] : ['deviceTokens']),

  create: ({ uid }, change, tx) => uid === change.ids[0] && join(change, tx),
  update: (caller, change, tx) => {
    const { before, after, ids } = change;
    if (caller.uid !== ids[0]) return changesAreValid(change, staffForms(caller, ids[0], before));
    return after.setFromUI && !before.setFromUI
      ? join(change, tx)
      : changesAreValid(change, ownForms(caller));
  },
} satisfies Rules<User, View>;

/** What people write of themselves. Their role, money and rights are nowhere in it. */
const ownForms = ({ role }: Caller): FieldValidators<User> => ({
  name: isText,
  lowercaseName: isText,
  email: isText,
  phoneNo: isText,
  birthday: isText,
  customerGstNo: isText,
  customInput: isText,
  // Another picture is in the record as soon as it has been uploaded.
  dP: oneOf(defaultPicture),
  lastAccessAt: isDate,
  deviceTokens: listOf(isText),
  defaultAddress: nullable(isObject),
  vacations: isObject,
  readTerms: oneOf(true),
  ...(role === 'deliveryAgent' && { latitude: isNumber, longitude: isNumber }),
});

/** What the pages of the administration write on somebody else's record. */
function staffForms(caller: Caller, uid: string, { role = 'user' }: Partial<User>): FieldValidators<User> {
  const decides = hasPermission(caller, 'admin-allusers') && canManageUser(caller, uid, role);
  const ranks: Role[] = isAdmin(caller) ? ['user', 'deliveryAgent', 'admin'] : ['user', 'deliveryAgent'];
  return {
    ...(decides && { active: isBoolean, subRole: word => isText(word) && word !== 'reseller' }),
    ...(decides && (isAdmin(caller) || ranks.includes(role)) && { role: oneOf(...ranks) }),
    ...((decides || hasPermission(caller, 'admin-home')) && { defaultDeliveryAgentId: isText }),
    ...(hasPermission(caller, 'price-requests') && { showPrices: oneOf(false) }),
  };
}

/** Of somebody whom the shop knew before the first sign-in, these stay as they are. */
const givenByTheShop = [
  'role',
  'subRole',
  'active',
  'wallet',
  'membership',
  'showPrices',
  'accessByAdmin',
  'referralLink',
  'defaultDeliveryAgentId',
] as const satisfies readonly (keyof User)[];

/** The first sign-in writes the whole record. */
async function join(
  { before, after, ids }: Created<User> | Updated<User>,
  tx: Transaction,
): Promise<boolean> {
  if (!isNewUser(after)) return false;
  // The app takes the id out of any link that opened it.
  if (after.referrer && !(await isSomebodyElse(after.referrer.userId, ids[0], tx))) delete after.referrer;
  for (const name of givenByTheShop)
    if (before && Object.hasOwn(before, name)) Object.assign(after, { [name]: before[name] });
  return true;
}

function isNewUser(user: User): boolean {
  const { name, email, phoneNo, loginMode, referrer, createdAt, lastAccessAt } = user;
  return (
    [name, email, phoneNo].every(isText) &&
    [createdAt, lastAccessAt].every(isDate) &&
    signInModes.includes(loginMode) &&
    isDeepStrictEqual(user, {
      ...newUser({ name, email, phoneNo, loginMode, referrerId: referrer?.userId }, createdAt),
      lastAccessAt,
    })
  );
}

const isSomebodyElse = async (uid: unknown, self: string, tx: Transaction) =>
  typeof uid === 'string' &&
  uid !== self &&
  (await tx.list('users', { where: [['$id', '==', uid]] })).length > 0;
