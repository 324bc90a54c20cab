import type { Provider } from '#domain/cloud/protocol';
import type { WithId } from '#domain/cloud/values';
import type { SignInMode } from '#domain/user/user';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

/** A sign-in account, stored at accounts/{uid}. The user document, users/{uid}, is created by the client. */
export interface Account {
  displayName: string;
  email: string;
}

/** A user's identity as reported by a sign-in provider. */
export interface ProviderProfile extends Account {
  /** The provider's stable id for the user. */
  subject: string;
}

type Reader = Pick<DocumentStore, 'read' | 'list'>;

/** Finds or creates the account of a verified phone number. A number always maps to the same account. */
export const upsertPhoneAccount = (phoneNo: string, store: DocumentStore): Promise<WithId<Account>> =>
  store.transaction(async tx => {
    const uid = await findUidByPhone(phoneNo, tx);
    return saveAccount(phoneSignInPath(phoneNo), uid, { displayName: '', email: '' }, tx);
  });

/**
 * Finds or creates the account of a provider identity. It is never linked to a phone account, because the provider
 * does not verify the phone number.
 */
export const upsertProviderAccount = (
  provider: Provider,
  profile: ProviderProfile,
  store: DocumentStore,
): Promise<WithId<Account>> =>
  store.transaction(async tx => {
    const signInMethodPath = `signInWays/${provider}:${encodeURIComponent(profile.subject)}` as const;
    return saveAccount(
      signInMethodPath,
      await readLinkedUid(signInMethodPath, tx),
      { displayName: profile.displayName, email: profile.email },
      tx,
    );
  });

type SignInMethodPath = `signInWays/${string}`;

async function saveAccount(
  signInMethodPath: SignInMethodPath,
  existingUid: string | undefined,
  account: Account,
  tx: Transaction,
) {
  const uid = existingUid ?? (await tx.add('accounts', account));
  await tx.set(signInMethodPath, { uid });
  await tx.set(`accounts/${uid}`, account);
  return { ...account, id: uid };
}

/** Returns the existing user, if any, that a code sent to this number would sign in. */
export const findUidByPhone = async (phoneNo: string, store: Reader): Promise<string | undefined> =>
  (await readLinkedUid(phoneSignInPath(phoneNo), store)) ?? findPreregisteredUid(phoneNo, store);

/**
 * Finds a user who was created by the admin CLI and has not signed in yet. Users who already have an account are
 * skipped, because anyone can enter another person's number in their own profile.
 */
async function findPreregisteredUid(phoneNo: string, store: Reader): Promise<string | undefined> {
  for (const { id } of await store.list('users', { where: [['phoneNo', '==', phoneNo]] }))
    if (!(await store.read(`accounts/${id}`))) return id;
  return undefined;
}

interface SignInMethod {
  loginMode: SignInMode;
  /** The number that receives the user's codes. */
  phoneNo?: string;
}

/** Returns how a user signs in, or undefined if they never have. An account has one method. */
export async function findSignInMethod(uid: string, store: Reader): Promise<SignInMethod | undefined> {
  const [method] = await store.list('signInWays', { where: [['uid', '==', uid]], limit: 1 });
  if (!method) return undefined;
  const [kind, subject] = method.id.split(':');
  return kind === 'phone' ? { loginMode: 'otp', phoneNo: subject! } : { loginMode: kind as Provider };
}

const phoneSignInPath = (phoneNo: string) => `signInWays/phone:${phoneNo}` as const;

const readLinkedUid = async (signInMethodPath: SignInMethodPath, store: Reader) =>
  (await store.read(signInMethodPath))?.uid;
