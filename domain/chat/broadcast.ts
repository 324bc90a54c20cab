export const MAX_BROADCAST_TITLE_LENGTH = 200;

const DEFAULT_LIMIT_HOURS = 24;
const HOUR_MS = 3_600_000;

/** broadcast/{id}: a message to all active users. The server copies it into each chat. */
export interface Broadcast {
  type: 'broadcast';
  author: 'admin';
  /** The title of the push notification. */
  title: string;
  message: string | null;
  images: readonly { url: string }[];
  createdAt: Date;
}

/** The minimum hours between two broadcasts. Zero means the default. */
export const broadcastLimitHours = (setting: number) => setting || DEFAULT_LIMIT_HOURS;

/** The hours to wait before the next broadcast, or 0 if one can be sent now. */
export const hoursUntilNextBroadcast = (lastSentAt: Date, setting: number, now: Date) =>
  Math.max(0, broadcastLimitHours(setting) - (now.getTime() - lastSentAt.getTime()) / HOUR_MS);
