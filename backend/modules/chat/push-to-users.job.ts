import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import type { Transaction } from '#backend/engine/store/transaction';
import type { PushNotification } from '#backend/integrations/push/push-service';
import { logger } from '#backend/lib/logger';
import { minutes } from '#backend/lib/rate-limiter';

/** Push services limit the payload to 4 KB, and devices show only the first lines. A title can be a user's name. */
const MAX_TITLE_CHARACTERS = 200;
const MAX_BODY_CHARACTERS = 240;

function shorten(text: string, maxCharacters: number): string {
  const characters = [...text];
  return characters.length > maxCharacters ? `${characters.slice(0, maxCharacters).join('')}…` : text;
}

/** After this time the job stops trying, because late notifications only confuse. */
const MAX_AGE_MS = minutes(60);

export interface PushRequest {
  uids: readonly string[];
  requestedAt: Date;
  notification: PushNotification;
}

/** Sends a push notification to these users after the transaction commits. */
export async function enqueuePush(
  uids: readonly string[],
  notification: PushNotification,
  tx: Transaction,
): Promise<void> {
  if (!uids.length) return;
  const title = shorten(notification.title, MAX_TITLE_CHARACTERS);
  const body = shorten(notification.body, MAX_BODY_CHARACTERS);
  await tx.enqueue('pushToUsers', {
    uids,
    requestedAt: tx.now,
    notification: { ...notification, title, body },
  });
}

export const pushToUsers = defineJob(
  'pushToUsers',
  async ({ uids, requestedAt, notification }, { push }: BackendContext) => {
    if (Date.now() - requestedAt.getTime() > MAX_AGE_MS) return;
    const failed: string[] = [];
    let lastError: unknown;
    for (const uid of uids)
      await push.sendToUser(uid, notification).catch((error: unknown) => {
        failed.push(uid);
        lastError = error;
      });
    if (!failed.length) return;
    if (failed.length === uids.length) throw lastError;
    // Retrying this job would notify the others twice, so the failed users get a job of their own.
    logger.error(`Push failed for ${failed.length} users:`, lastError);
    return tx => tx.enqueue('pushToUsers', { uids: failed, requestedAt, notification });
  },
);
