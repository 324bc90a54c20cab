import { ApiError } from '#domain/cloud/api-error';
import { MAX_REQUEST_IMAGES, type ServiceRequest } from '#domain/service/service-request';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';
import { canEditServices } from './services.rules.ts';

const hasRoomForImage = ({ attachments = [] }: ServiceRequest) => attachments.length < MAX_REQUEST_IMAGES;

export const serviceUploadRules: readonly UploadRule[] = [
  uploadRule('services/{id}/banner/{name}', {
    allow: async (caller, [id], store) => canEditServices(caller) && !!(await store.read(`services/${id}`)),
    onUploaded: (banner, [id], tx) => tx.update(`services/${id}`, { banner }),
  }),
  uploadRule('serviceRequests/{id}/images/{name}', {
    allow: async (caller, [id], store) => {
      const request = await store.read(`serviceRequests/${id}`);
      return request?.userId === caller.uid && hasRoomForImage(request);
    },
    onUploaded: async ({ url, mob }, [id], tx) => {
      const request = await tx.read(`serviceRequests/${id}`);
      // Concurrent uploads all pass the check above.
      if (!request || !hasRoomForImage(request)) throw new ApiError('denied');
      await tx.update(`serviceRequests/${id}`, {
        attachments: [...(request.attachments ?? []), { url, mob }],
      });
    },
  }),
];
