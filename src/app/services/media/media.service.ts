import { inject, Service } from '@angular/core';
import { chatImageId, MAX_IMAGES_PER_MESSAGE, messagesPath, type ChatSide } from '#domain/chat/chat-message';
import { calculateImageSize } from '#domain/product/picked-image';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { writes } from '#app/platform/cloud/writes';
import type { MessageEntry } from '../chat/chat.topics.ts';
import { PendingMessages, unpublishedFields } from '../chat/pending-messages.ts';
import { UnsavedImages } from './unsaved-images.ts';

interface ImageDraft {
  uid: string;
  id: string;
  author: ChatSide;
  images: readonly string[];
}

/** Sends image messages. The server publishes a message when all its images have been uploaded. */
@Service()
export class MediaService {
  private readonly bus = serviceBus('media-service');
  private readonly clock = inject(ServerClock);
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);
  private readonly pending = inject(PendingMessages);
  private readonly unsavedImages = inject(UnsavedImages);

  initializeSubscriptions(): void {
    this.bus.on('media:addChatImage', (uid, { author }, images) => this.addChatImage(uid, author, images));
  }

  /** Offers a retry for each unpublished message whose images are still on this device. */
  async restoreInterrupted(uid: string, messages: readonly MessageEntry[]): Promise<void> {
    for (const { id, msgData } of messages) {
      if (msgData.published || this.pending.has(id)) continue;
      const images = await this.unsavedImages.get(id);
      if (images && !this.pending.has(id))
        this.pending.addFailed(this.toOutgoing({ uid, id, author: msgData.author, images }));
    }
  }

  /** A selection that exceeds the limit of one message is sent as several. */
  private addChatImage(uid: string, author: ChatSide, allImages: readonly string[]): void {
    for (let start = 0; start < allImages.length; start += MAX_IMAGES_PER_MESSAGE) {
      const [id, images] = [this.documents.newId(), allImages.slice(start, start + MAX_IMAGES_PER_MESSAGE)];
      this.unsavedImages.add(id, images);
      void this.pending.send(this.toOutgoing({ uid, id, author, images }));
    }
  }

  private toOutgoing(draft: ImageDraft): Parameters<PendingMessages['send']>[0] {
    const { uid, id, author, images } = draft;
    const thread = messagesPath(uid);
    const message = { type: 'image', author, imageCount: images.length } as const;
    let uploadedCount = 0;
    return {
      thread,
      id,
      msgData: { ...message, ...unpublishedFields(this.clock.now()), images: images.map(url => ({ url })) },
      deliver: async () => {
        await this.documents.batch([writes.set(`${thread}/${id}`, message), ...recordWrites(draft)]);
        // A retry continues with the image that failed. Signing out removes the message and ends the uploads.
        for (; uploadedCount < images.length && this.pending.has(id); uploadedCount++)
          await this.files.upload(
            `${thread}/${id}/images/${chatImageId(id, uploadedCount)}.png`,
            images[uploadedCount],
          );
      },
      cleanUp: () => this.unsavedImages.remove(id),
    };
  }
}

const recordWrites = ({ uid, id, images }: ImageDraft) =>
  images.map((image, position) =>
    writes.set(`media/images/chats/${chatImageId(id, position)}`, {
      url: '',
      size: calculateImageSize(image),
      uploadedAt: new Date(),
      userId: uid,
    }),
  );
