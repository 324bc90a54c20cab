import { ApiError } from '#domain/cloud/api-error';
import { MAX_FEEDBACK_IMAGES, type Feedback } from '#domain/feedback/feedback';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';

export const feedbackUploadRules: readonly UploadRule[] = [
  uploadRule('feedbacks/{id}/images/{name}', {
    allow: async (caller, [id], store) => {
      const feedback = await store.read<Feedback>(`feedbacks/${id}`);
      return feedback?.userId === caller.uid && feedback.images.length < MAX_FEEDBACK_IMAGES;
    },
    onUploaded: async ({ url, mob }, [id], tx) => {
      const feedback = await tx.read<Feedback>(`feedbacks/${id}`);
      // Concurrent uploads all pass the check above.
      if (!feedback || feedback.images.length >= MAX_FEEDBACK_IMAGES) throw new ApiError('denied');
      await tx.update(`feedbacks/${id}`, { images: [...feedback.images, { url, mob }] });
    },
  }),
];
