import { fieldOp } from '#domain/cloud/values';
import type { BlockRequest } from '#domain/user/block-request';
import { defaultPicture, defaultUserName } from '#domain/user/user';
import type { BackendContext } from '#backend/context';
import type { DocumentStore } from '#backend/engine/store/store';
import { deleteInBatches } from '#backend/engine/store/delete-in-batches';
import { defineJob } from '#backend/engine/store/job';

/**
 * Removes what the shop knows of somebody. Orders, payments and the conversation stay, since they are the shop's own
 * books; so does the way in which the person signed in, or a blocked one could begin anew.
 */
export const eraseUser = defineJob('forgetPerson', async (uid: string, { store, files }: BackendContext) => {
  if (!(await isWanted(uid, store))) return;
  const own = [
    'addresses',
    'cart',
    'wishlist',
    'analytics/access/data',
    'analytics/products/data',
    'analytics/search/data',
  ];
  for (const name of own) await deleteInBatches(`users/${uid}/${name}`, {}, store);
  await deleteInBatches('forms', { where: [['userId', '==', uid]] }, store);
  await deleteInBatches('userMetaData', { where: [['$id', '==', uid]] }, store);
  for (const place of ['profile', 'forms']) await files.remove(`${place}/${uid}`);

  return async tx => {
    if (!(await isWanted(uid, tx))) return;
    for (const [path, fields] of Object.entries(blanks(uid)))
      if (await tx.read(path)) await tx.update(path, fields);
    for (const product of ['products/{id}', 'products/{id}/options/{optionId}'])
      for (const request of await tx.findInCollectionGroup(`${product}/notifications`, '$id', uid))
        await tx.delete(request);
  };
});

/** The administrator may have let the person in again meanwhile. */
const isWanted = async (uid: string, store: Pick<DocumentStore, 'read'>) =>
  (await store.read<BlockRequest>(`block/${uid}`))?.deleteData;

const blanks = (uid: string): Record<string, Record<string, unknown>> => ({
  [`users/${uid}`]: {
    name: defaultUserName,
    lowercaseName: defaultUserName,
    email: '',
    phoneNo: '',
    dP: defaultPicture,
    defaultAddress: null,
    birthday: fieldOp.delete,
    customerGstNo: fieldOp.delete,
    customInput: fieldOp.delete,
    latitude: fieldOp.delete,
    longitude: fieldOp.delete,
  },
  [`chats/${uid}`]: { name: defaultUserName, userPhoneNo: '' },
  [`accounts/${uid}`]: { displayName: '', email: '' },
});
