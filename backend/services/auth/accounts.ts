import type { Provider } from '#domain/cloud/protocol';
import type { WithId } from '#domain/cloud/values';
import type { User } from '#domain/user/user';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

/** What a person signs in to, accounts/{uid}. The person's own record, users/{uid}, is made by the app. */
export interface Account {
  displayName: string;
  email: string;
}

/** Who a provider says that somebody is. */
export interface ProviderProfile extends Account {
  /** The provider's own id of the person; it never changes. */
  subject: string;
}

type Reader = Pick<DocumentStore, 'read' | 'list'>;

/** The account of whoever has proven to hold this number: always the same one. */
export const upsertPhoneAccount = (phoneNo: string, store: DocumentStore): Promise<WithId<Account>> =>
  store.transaction(async tx => {
    const uid = await findUidByPhone(phoneNo, tx);
    return keep(pathOfPhone(phoneNo), uid, { displayName: '', email: '' }, tx);
  });

/** The account of somebody whom a provider has named. It is never that of a phone number, which it does not prove. */
export const upsertProviderAccount = (
  provider: Provider,
  person: ProviderProfile,
  store: DocumentStore,
): Promise<WithId<Account>> =>
  store.transaction(async tx => {
    const way = `signInWays/${provider}:${encodeURIComponent(person.subject)}`;
    return keep(way, await whereTo(way, tx), { displayName: person.displayName, email: person.email }, tx);
  });

async function keep(way: string, known: string | undefined, account: Account, tx: Transaction) {
  const uid = known ?? (await tx.add('accounts', account));
  await tx.set(way, { uid });
  await tx.set(`accounts/${uid}`, account);
  return { ...account, id: uid };
}

/** The person whom a code sent to this number would sign in, if there is one already. */
export const findUidByPhone = async (phoneNo: string, store: Reader): Promise<string | undefined> =>
  (await whereTo(pathOfPhone(phoneNo), store)) ?? awaitedPerson(phoneNo, store);

/**
 * Somebody whom the shop expects: staff and customers whose records were written by the back office. A record with
 * an account of its own is not that, since anybody can type another's number into theirs.
 */
async function awaitedPerson(phoneNo: string, store: Reader): Promise<string | undefined> {
  for (const { id } of await store.list<User>('users', { where: [['phoneNo', '==', phoneNo]] }))
    if (!(await store.read(`accounts/${id}`))) return id;
  return undefined;
}

const pathOfPhone = (phoneNo: string) => `signInWays/phone:${phoneNo}`;

const whereTo = async (way: string, store: Reader) => (await store.read<{ uid: string }>(way))?.uid;
