import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import type { Transaction } from '#backend/engine/store/transaction';
import type { PushNotification } from '#backend/integrations/push/push-service';
import { logger } from '#backend/lib/logger';

/** Push services limit the payload to 4 KB, and devices show only the first lines. */
const MAX_BODY_CHARACTERS = 240;

interface PushRequest {
  uids: readonly string[];
  notification: PushNotification;
}

/** Sends a push notification to these users after the transaction commits. */
export async function enqueuePush(
  uids: readonly string[],
  notification: PushNotification,
  tx: Transaction,
): Promise<void> {
  if (!uids.length) return;
  const characters = [...notification.body];
  const body =
    characters.length > MAX_BODY_CHARACTERS
      ? `${characters.slice(0, MAX_BODY_CHARACTERS).join('')}…`
      : notification.body;
  await tx.enqueue('pushToUsers', { uids, notification: { ...notification, body } } satisfies PushRequest);
}

export const pushToUsers = defineJob(
  'pushToUsers',
  async ({ uids, notification }: PushRequest, { push }: BackendContext) => {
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
    return tx => tx.enqueue('pushToUsers', { uids: failed, notification } satisfies PushRequest);
  },
);
