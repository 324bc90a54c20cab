import { z } from 'zod';
import { hoursUntilNextBroadcast, MAX_BROADCAST_TITLE_LENGTH, type Broadcast } from '#domain/chat/broadcast';
import { MAX_IMAGES_PER_MESSAGE, MAX_MESSAGE_LENGTH } from '#domain/chat/chat-message';
import { ApiError } from '#domain/cloud/api-error';
import { newestFirst } from '#domain/cloud/query';
import { readSettings } from '#domain/settings/read-settings';
import type { Rules } from '#backend/engine/access/rules';
import { boundedArray } from '#backend/lib/bounded-array';
import { textSchema } from '../arguments.ts';
import { canBroadcast } from './chat-access.ts';

const contentSchema = z
  .object({
    title: z.string().min(1).max(MAX_BROADCAST_TITLE_LENGTH),
    message: z.string().max(MAX_MESSAGE_LENGTH).nullable(),
    images: boundedArray(z.object({ url: textSchema }), MAX_IMAGES_PER_MESSAGE),
  })
  .refine(({ message, images }) => message || images.length);

/** broadcast/{id}: written once, and at most one in each `broadcastLimit` hours. */
export const broadcastRules = {
  view: caller => canBroadcast(caller) || undefined,
  create: async (caller, change, tx) => {
    if (!canBroadcast(caller)) return false;
    const { data: content } = contentSchema.safeParse(change.after);
    if (!content) return false;
    const [newest] = await tx.list('broadcast', { ...newestFirst('createdAt'), limit: 1 });
    const { broadcastLimit } = await readSettings(tx, 'settings/environment');
    if (newest && hoursUntilNextBroadcast(newest.createdAt, broadcastLimit, tx.now) > 0)
      throw new ApiError('too-many', 'The previous broadcast was sent too recently');
    change.after = { ...content, type: 'broadcast', author: 'admin', createdAt: tx.now };
    return true;
  },
} satisfies Rules<Broadcast>;
