import { isDeepStrictEqual } from 'node:util';
import { newUser } from '#domain/user/new-user';
import type { Role } from '#domain/user/role';
import { defaultPicture, signInModes, type User } from '#domain/user/user';
import { isAdmin, mayUse, type Caller } from '../caller.ts';
import type { Created, Updated } from '../change.ts';
import type { Transaction } from '../transaction.ts';
import { changesFit, type Forms } from './fields.ts';
import { flag, listOf, moment, number, oneOf, orNothing, record, text } from './forms.ts';
import { hasSayOver } from './has-say-over.ts';
import type { Rules } from './rules.ts';

type View = 'own' | 'everybody' | 'deliveryAgents';

const pagesWithPeople = ['admin-allusers', 'admin-home', 'product-subscriptions'];

/** users/{uid} */
export const usersRules = {
  view: (caller, [uid]) => {
    if (uid === caller.uid) return 'own';
    if (pagesWithPeople.some(page => mayUse(caller, page))) return 'everybody';
    return mayUse(caller, 'admin-orders') ? 'deliveryAgents' : undefined;
  },
  scope: view => (view === 'deliveryAgents' ? [['role', '==', 'deliveryAgent']] : []),
  show: (user, view) => (view === 'own' ? user : { ...user, deviceTokens: undefined }),
  hidden: view => (view === 'own' ? [] : ['deviceTokens']),

  create: ({ uid }, change, tx) => uid === change.ids[0] && join(change, tx),
  update: (caller, change, tx) => {
    const { before, after, ids } = change;
    if (caller.uid !== ids[0]) return changesFit(change, staffForms(caller, ids[0], before));
    return after.setFromUI && !before.setFromUI ? join(change, tx) : changesFit(change, ownForms(caller));
  },
} satisfies Rules<User, View>;

/** What people write of themselves. Their role, money and rights are nowhere in it. */
const ownForms = ({ role }: Caller): Forms<User> => ({
  name: text,
  lowercaseName: text,
  email: text,
  phoneNo: text,
  birthday: text,
  customerGstNo: text,
  customInput: text,
  // Another picture is in the record as soon as it has been uploaded.
  dP: oneOf(defaultPicture),
  lastAccessAt: moment,
  deviceTokens: listOf(text),
  defaultAddress: orNothing(record),
  vacations: record,
  readTerms: oneOf(true),
  ...(role === 'deliveryAgent' && { latitude: number, longitude: number }),
});

/** What the pages of the administration write on somebody else's record. */
function staffForms(caller: Caller, uid: string, { role = 'user' }: Partial<User>): Forms<User> {
  const decides = mayUse(caller, 'admin-allusers') && hasSayOver(caller, uid, role);
  const ranks: Role[] = isAdmin(caller) ? ['user', 'deliveryAgent', 'admin'] : ['user', 'deliveryAgent'];
  return {
    ...(decides && { active: flag, subRole: word => text(word) && word !== 'reseller' }),
    ...(decides && (isAdmin(caller) || ranks.includes(role)) && { role: oneOf(...ranks) }),
    ...((decides || mayUse(caller, 'admin-home')) && { defaultDeliveryAgentId: text }),
    ...(mayUse(caller, 'price-requests') && { showPrices: oneOf(false) }),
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
    [name, email, phoneNo].every(text) &&
    [createdAt, lastAccessAt].every(moment) &&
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
