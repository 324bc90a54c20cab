import { uploadTo, type UploadPlace } from './upload-place.ts';

/** Who may put pictures where, and what follows. What stands here nowhere is refused. */
export const uploadPlaces: readonly UploadPlace[] = [
  uploadTo('profile/{uid}/images/{name}', { may: (caller, [uid]) => caller.uid === uid }),
];
