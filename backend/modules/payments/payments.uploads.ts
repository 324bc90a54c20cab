import { isAdmin } from '#backend/engine/access/caller';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';

export const paymentUploadRules: readonly UploadRule[] = [
  // The QR code determines who receives payments, so only an admin can upload it.
  uploadRule('paymentSettings/QRCode/image/{name}', { allow: isAdmin }),
];
