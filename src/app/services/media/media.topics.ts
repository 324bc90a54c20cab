import type { Broadcast } from '#domain/chat/broadcast';
import type { ChatSide } from '#domain/chat/chat-message';

/** Images are JPEG data URLs. */
export interface MediaTopics {
  /** Sends images to a user's chat. Their progress and failure are reported by `PendingMessages`. */
  'media:addChatImage': [uid: string, message: { author: ChatSide }, images: readonly string[]];

  /** Sending the same id again cannot create a second broadcast. */
  'media:broadcastMessage': [
    images: readonly string[],
    broadcast: Pick<Broadcast, 'title' | 'message'> & { id: string },
  ];
  'media:broadcastMessageSuccess': [];
  'media:broadcastMessageFailure': [];

  /** Requests the newest broadcast. Publishes nothing if there is none. */
  'media:PermissionToBroadcast': [];
  'media:PermissionToBroadcastSuccess': [newest: Broadcast];
}
