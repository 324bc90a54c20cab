import { chatImageId, type ImageMessage } from '#domain/chat/chat-message';
import { fieldOp } from '#domain/cloud/values';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';
import { canBroadcast, canChatAs } from './chat-access.ts';

const positions = ({ imageCount }: ImageMessage) =>
  Array.from({ length: imageCount }, (_, position) => position);

/** Returns the position in the message that the file name stands for, or -1. */
const findPosition = (message: ImageMessage, messageId: string, fileName: string) =>
  positions(message).findIndex(position => fileName === `${chatImageId(messageId, position)}.png`);

export const chatUploadRules: readonly UploadRule[] = [
  // Uploaded before the broadcast is written, which then refers to the images by URL.
  uploadRule('broadcast/{id}/images/{name}', { allow: canBroadcast }),

  uploadRule('chats/{uid}/messages/{id}/images/{name}', {
    allow: async (caller, [uid, id, name], store) => {
      const message = await store.read(`chats/${uid}/messages/${id}`);
      return (
        message?.type === 'image' &&
        !message.published &&
        canChatAs(caller, message.author, uid) &&
        findPosition(message, id!, name!) >= 0
      );
    },
    // Publishes the message in one write when its last image arrives. A repeated upload replaces its earlier copy.
    onUploaded: async (image, [uid, id, name], tx) => {
      const path = `chats/${uid}/messages/${id}` as const;
      const message = await tx.read(path);
      if (message?.type !== 'image' || message.published) return;
      const position = findPosition(message, id!, name!);
      const recordPath = `media/images/chats/${chatImageId(id!, position)}` as const;
      if ((await tx.read(recordPath))?.userId === uid) await tx.update(recordPath, { url: image.url });

      const uploads = { ...message.uploads, [position]: image };
      const images = positions(message).map(position => uploads[position]);
      await tx.update(
        path,
        images.every(Boolean) ? { images, published: true, uploads: fieldOp.delete } : { uploads },
      );
    },
  }),
];
