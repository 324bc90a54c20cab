import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';

export const userUploadRules: readonly UploadRule[] = [
  uploadRule('profile/{uid}/images/{name}', {
    allow: (caller, [uid]) => caller.uid === uid,
    // Staff see this image in user lists, so the server sets its URL and clients cannot.
    onUploaded: async ({ url }, [uid], tx) => {
      if (await tx.read(`users/${uid}`)) await tx.update(`users/${uid}`, { dP: url });
    },
  }),
];
