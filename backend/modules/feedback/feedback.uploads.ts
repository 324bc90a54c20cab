import { ApiError } from '#domain/cloud/api-error';
import { MAX_FEEDBACK_IMAGES, type Feedback } from '#domain/feedback/feedback';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';

/** A client that did not receive the response uploads an image again, under the same name. */
const hasImage = ({ images }: Feedback, name: string) => images.some(image => image.name === name);

const acceptsImage = (feedback: Feedback, name: string) =>
  feedback.images.length < MAX_FEEDBACK_IMAGES || hasImage(feedback, name);

export const feedbackUploadRules: readonly UploadRule[] = [
  uploadRule('feedbacks/{id}/images/{name}', {
    allow: async (caller, [id, name], store) => {
      const feedback = await store.read(`feedbacks/${id}`);
      return feedback?.userId === caller.uid && acceptsImage(feedback, name!);
    },
    onUploaded: async ({ url, mob }, [id, name], tx) => {
      const feedback = await tx.read(`feedbacks/${id}`);
      // Concurrent uploads all pass the check above.
      if (!feedback || !acceptsImage(feedback, name!)) throw new ApiError('denied');
      if (hasImage(feedback, name!)) return;
      await tx.update(`feedbacks/${id}`, { images: [...feedback.images, { name, url, mob }] });
    },
  }),
];
