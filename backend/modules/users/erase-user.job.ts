import type { Query } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import type { Update } from '#domain/cloud/document-types';
import { defaultProfileImage, defaultUserName } from '#domain/user/user';
import type { BackendContext } from '#backend/context';
import type { DocumentStore } from '#backend/engine/store/store';
import { deleteInBatches } from '#backend/engine/store/delete-in-batches';
import { defineJob } from '#backend/engine/store/job';
import type { Transaction } from '#backend/engine/store/transaction';
import { reassignPickDropJobs } from '../pick-drop/choose-agent.ts';
import { endSubscription } from '../subscriptions/end-subscription.ts';

/**
 * Erases a user's personal data. Orders, payments, parcels, subscriptions that are paid in advance and the chat are kept as
 * business records. The sign-in identity is kept too, or a blocked user could sign up again.
 */
export const eraseUser = defineJob('eraseUser', async (uid, { store, files }: BackendContext) => {
  if (!(await isErasureRequested(uid, store))) return;
  // Before the name of an agent is deleted, because it tells who has the parcels that others take over.
  await reassignPickDropJobs(uid, store);
  const subcollections = [
    'addresses',
    'cart',
    'wishlist',
    'analytics/access/data',
    'analytics/products/data',
    'analytics/search/data',
  ];
  for (const name of subcollections) await deleteInBatches(`users/${uid}/${name}`, {}, store);
  await deleteInBatches('forms', { where: [['userId', '==', uid]] }, store);
  // Their places become free for others.
  await deleteInBatches('appointments', { where: [['user.id', '==', uid]] }, store);
  for (const collection of ['agentPositions', 'priceRequests', 'userMetaData'])
    await deleteInBatches(collection, { where: [['$id', '==', uid]] }, store);
  const ownRecords: Query = { where: [['userId', '==', uid]] };
  for (const collection of ['feedbacks', 'serviceRequests']) {
    for (const { id } of await store.list(collection, ownRecords)) await files.remove(`${collection}/${id}`);
    await deleteInBatches(collection, ownRecords, store);
  }
  for (const folder of ['profile', 'forms']) await files.remove(`${folder}/${uid}`);

  return async tx => {
    if (!(await isErasureRequested(uid, tx))) return;
    await updateIfStored(
      `users/${uid}`,
      {
        name: defaultUserName,
        lowercaseName: defaultUserName,
        email: '',
        phoneNo: '',
        isPhoneVerified: fieldOp.delete,
        dP: defaultProfileImage,
        defaultAddress: null,
        birthday: fieldOp.delete,
        customerGstNo: fieldOp.delete,
        customInput: fieldOp.delete,
      },
      tx,
    );
    for (const { id } of await tx.list('subscriptions', { where: [['userId', '==', uid]] }))
      await endSubscription(id, tx);
    await updateIfStored(`chats/${uid}`, { name: defaultUserName, userPhoneNo: '' }, tx);
    await updateIfStored(`accounts/${uid}`, { displayName: '', email: '' }, tx);
    for (const product of ['products/{id}', 'products/{id}/options/{optionId}'])
      for (const request of await tx.findInCollectionGroup(`${product}/notifications`, '$id', uid))
        await tx.delete(request);
    // Reviews stay, but no longer tell who wrote them.
    for (const rating of await tx.findInCollectionGroup('products/{id}/ratings', '$id', uid))
      await tx.update(rating, { userName: defaultUserName });
  };
});

/** An admin may have unblocked the user since the job was enqueued. */
const isErasureRequested = async (uid: string, store: Pick<DocumentStore, 'read'>) =>
  (await store.read(`block/${uid}`))?.deleteData;

async function updateIfStored<Path extends string>(
  path: Path,
  fields: Update<Path>,
  tx: Transaction,
): Promise<void> {
  if (await tx.read(path)) await tx.update(path, fields);
}
