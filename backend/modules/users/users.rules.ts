import { isDeepStrictEqual } from 'node:util';
import { chatPermissions } from '#domain/user/manager-permissions';
import { isPlainObject } from '#domain/cloud/canonical-json';
import { newUser } from '#domain/user/new-user';
import { roles } from '#domain/user/role';
import { defaultProfileImage, signInModes, type User } from '#domain/user/user';
import { isAdmin, hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import type { Transaction } from '#backend/engine/store/transaction';
import {
  changesAreValid,
  type AllFieldValidators,
  type FieldValidators,
} from '#backend/engine/access/field-rules';
import {
  isAmount,
  isBoolean,
  listOf,
  isDate,
  oneOf,
  nullable,
  isObject,
  isText,
  objectWith,
  optional,
} from '#backend/engine/access/validators';
import { canManageUser } from './can-manage-user.ts';
import { confirmSignIn, limitName } from './confirm-sign-in.ts';
import type { Rules } from '#backend/engine/access/rules';

type View = 'own' | 'all' | 'deliveryAgents';

/** users/{uid} */
export const usersRules = {
  view: (caller, [uid]) => {
    if (uid === caller.uid) return 'own';
    if (hasPermission(caller, ...chatPermissions)) return 'all';
    return hasPermission(caller, 'admin-orders') ? 'deliveryAgents' : undefined;
  },
  scope: view => (view === 'deliveryAgents' ? [['role', '==', 'deliveryAgent']] : []),
  project: (user, view) => (view === 'own' ? user : { ...user, deviceTokens: undefined }),
  hiddenFields: view => (view === 'own' ? [] : ['deviceTokens']),

  maxWritesPerBatch: 1,
  create: ({ uid }, change, tx) => uid === change.ids[0] && validateFirstSignIn(change, tx),
  update: async (caller, change, tx) => {
    const { before, after, ids } = change;
    if (caller.uid !== ids[0]) return changesAreValid(change, staffValidators(caller, ids[0], before));
    if (after.setFromUI && !before.setFromUI) return validateFirstSignIn(change, tx);
    if (!changesAreValid(change, ownValidators) || !addsOneDevice(change)) return false;
    limitToNow(after, ['lastAccessAt'], tx);
    limitName(after);
    if (after.phoneNo !== before.phoneNo) await confirmSignIn(ids[0], after, tx);
    return true;
  },
} satisfies Rules<User, View>;

/** A device adds only its own token. Each new one takes a search for the device's previous users. */
const addsOneDevice = ({ before, after }: Updated<User>): boolean =>
  (after.deviceTokens ?? []).filter(token => !before.deviceTokens?.includes(token)).length <= 1;

/** The fields that users can change on their own document. Excludes role, wallet and permissions. */
const ownValidators = {
  name: isText,
  lowercaseName: isText,
  email: isText,
  phoneNo: isText,
  birthday: isText,
  customerGstNo: isText,
  customInput: isText,
  // Clients can only reset the profile image. The upload rule stores a new one.
  dP: oneOf(defaultProfileImage),
  lastAccessAt: isDate,
  deviceTokens: listOf(isText),
  defaultAddress: nullable(isObject),
  vacations: isObject,
  readTerms: oneOf(true),
  language: isText,
} satisfies FieldValidators<User>;

/** Every field, for the command line. A user who has not signed in yet can have a role already, and nothing else. */
export const userFields: AllFieldValidators<User> = {
  ...ownValidators,
  createdAt: isDate,
  active: isBoolean,
  dP: isText,
  role: oneOf(...roles),
  subRole: oneOf('', 'retailer', 'notRetailer', 'reseller'),
  paymentInfo: oneOf(null),
  readTerms: isBoolean,
  loginMode: oneOf(...signInModes),
  setFromUI: isBoolean,
  wallet: objectWith({ balance: optional(isAmount), cashback: optional(isAmount) }),
  referrer: objectWith({ userId: isText }),
  referralLink: isText,
  defaultDeliveryAgentId: isText,
  showPrices: isBoolean,
  accessByAdmin: isBoolean,
  isPhoneVerified: isBoolean,
  membership: objectWith({ isMember: isBoolean, planConfig: optional(isPlainObject) }),
};

/** The fields that staff can change on another user's document. */
function staffValidators(caller: Caller, uid: string, { role }: User): FieldValidators<User> {
  const canManage = hasPermission(caller, 'admin-allusers') && canManageUser(caller, uid, role);
  return {
    ...(canManage && { active: isBoolean, subRole: value => isText(value) && value !== 'reseller' }),
    ...(isAdmin(caller) && { role: oneOf('user', 'deliveryAgent', 'admin') }),
    ...((canManage || hasPermission(caller, 'admin-home')) && { defaultDeliveryAgentId: isText }),
    ...(hasPermission(caller, 'price-requests') && { showPrices: oneOf(false) }),
  };
}

/** If the user's document was created before the first sign-in, these fields keep their stored values. */
const serverOwnedFields = [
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

/** Validates the first sign-in, which writes the whole user document. */
async function validateFirstSignIn(
  { before, after, ids }: Created<User> | Updated<User>,
  tx: Transaction,
): Promise<boolean> {
  if (!isNewUser(after)) return false;
  // The app takes the referrer id from whichever link opened it, so the id may be invalid.
  if (after.referrer && !(await isOtherExistingUser(after.referrer.userId, ids[0], tx)))
    delete after.referrer;
  for (const name of serverOwnedFields)
    if (before && Object.hasOwn(before, name)) Object.assign(after, { [name]: before[name] });
  limitToNow(after, ['createdAt', 'lastAccessAt'], tx);
  limitName(after);
  await confirmSignIn(ids[0], after, tx);
  return true;
}

/** Staff see the latest users first. One with a time in the future would stay at the top of their list. */
function limitToNow(
  user: User,
  fields: readonly ('createdAt' | 'lastAccessAt')[],
  { now }: Transaction,
): void {
  for (const name of fields) if (user[name] > now) user[name] = now;
}

function isNewUser(user: User): boolean {
  const { name, email, phoneNo, loginMode, referrer, language, createdAt, lastAccessAt } = user;
  return (
    [name, email, phoneNo].every(isText) &&
    optional(isText)(language) &&
    [createdAt, lastAccessAt].every(isDate) &&
    signInModes.includes(loginMode) &&
    isDeepStrictEqual(user, {
      ...newUser({ name, email, phoneNo, loginMode, referrerId: referrer?.userId, language }, createdAt),
      lastAccessAt,
    })
  );
}

const isOtherExistingUser = async (uid: unknown, self: string, tx: Transaction) =>
  typeof uid === 'string' &&
  uid !== self &&
  (await tx.list('users', { where: [['$id', '==', uid]] })).length > 0;
