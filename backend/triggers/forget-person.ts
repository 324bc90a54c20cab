import { change } from '#domain/cloud/values';
import type { BlockRequest } from '#domain/user/block-request';
import { defaultPicture, namelessUser } from '#domain/user/user';
import type { Backend } from '../backend.ts';
import type { Store } from '../documents/store.ts';
import { empty } from './empty.ts';
import { job } from './job.ts';

/**
 * Removes what the shop knows of somebody. Orders, payments and the conversation stay, since they are the shop's own
 * books; so does the way in which the person signed in, or a blocked one could begin anew.
 */
export const forgetPerson = job('forgetPerson', async (uid: string, { store, files }: Backend) => {
  if (!(await isWanted(uid, store))) return;
  const own = [
    'addresses',
    'cart',
    'wishlist',
    'analytics/access/data',
    'analytics/products/data',
    'analytics/search/data',
  ];
  for (const name of own) await empty(`users/${uid}/${name}`, {}, store);
  await empty('forms', { where: [['userId', '==', uid]] }, store);
  await empty('userMetaData', { where: [['$id', '==', uid]] }, store);
  for (const place of ['profile', 'forms']) await files.remove(`${place}/${uid}`);

  return async tx => {
    if (!(await isWanted(uid, tx))) return;
    for (const [path, fields] of Object.entries(blanks(uid)))
      if (await tx.read(path)) await tx.update(path, fields);
    for (const product of ['products/{id}', 'products/{id}/options/{optionId}'])
      for (const request of await tx.everywhere(`${product}/notifications`, '$id', uid))
        await tx.delete(request);
  };
});

/** The administrator may have let the person in again meanwhile. */
const isWanted = async (uid: string, store: Pick<Store, 'read'>) =>
  (await store.read<BlockRequest>(`block/${uid}`))?.deleteData;

const blanks = (uid: string): Record<string, Record<string, unknown>> => ({
  [`users/${uid}`]: {
    name: namelessUser,
    lowercaseName: namelessUser,
    email: '',
    phoneNo: '',
    dP: defaultPicture,
    defaultAddress: null,
    birthday: change.nothing,
    customerGstNo: change.nothing,
    customInput: change.nothing,
    latitude: change.nothing,
    longitude: change.nothing,
  },
  [`chats/${uid}`]: { name: namelessUser, userPhoneNo: '' },
  [`accounts/${uid}`]: { displayName: '', email: '' },
});
