import { isAdmin } from '#backend/engine/access/caller';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';

export const contentUploadRules: readonly UploadRule[] = [
  uploadRule('popups/launch/image/{name}', {
    allow: isAdmin,
    onUploaded: ({ url, mob }, _, tx) => tx.merge('popups/launch', { banner: { url, mob } }),
  }),
  uploadRule('videos/promo/image/{name}', {
    allow: isAdmin,
    onUploaded: ({ url, mob }, _, tx) => tx.merge('videos/promo', { thumbnail: { url, mob } }),
  }),
  uploadRule('forms/{uid}/{name}', { allow: (caller, [uid]) => caller.uid === uid, takesAnyFile: true }),
];
