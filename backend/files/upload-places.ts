import { isAdmin } from '../documents/caller.ts';
import { uploadTo, type UploadPlace } from './upload-place.ts';

/** Who may put pictures where, and what follows. What stands here nowhere is refused. */
export const uploadPlaces: readonly UploadPlace[] = [
  uploadTo('profile/{uid}/images/{name}', {
    may: (caller, [uid]) => caller.uid === uid,
    // Lists show the picture to the shop's people, so a person's own phone names no address.
    follow: async ({ url }, [uid], tx) => {
      if (await tx.read(`users/${uid}`)) await tx.update(`users/${uid}`, { dP: url });
    },
  }),
  // Money goes where this picture points.
  uploadTo('paymentSettings/QRCode/image/{name}', { may: isAdmin }),
];
