import { acceptsPaymentProof } from '#domain/order/order-balance';
import { isAdmin, isShopper } from '#backend/engine/access/caller';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';

/** The document that holds the URL of the image last uploaded as proof of an order's payment. */
export const paymentProofPath = (orderDocId: string) => `paymentProofs/${orderDocId}` as const;

const proofRule = (folder: string) =>
  uploadRule(`${folder}/{id}/image/{name}`, {
    allow: async (caller, [id], store) => {
      const order = isShopper(caller) ? await store.read(`orders/${id}`) : undefined;
      return order?.userId === caller.uid && acceptsPaymentProof(order);
    },
    onUploaded: ({ url }, [id], tx) => tx.set(paymentProofPath(id!), { url }),
  });

export const paymentUploadRules: readonly UploadRule[] = [
  // The QR code determines who receives payments, so only an admin can upload it.
  uploadRule('paymentSettings/QRCode/image/{name}', { allow: isAdmin }),
  proofRule('upiManualPayment'),
  proofRule('customPayment'),
];
