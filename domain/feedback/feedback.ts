import type { PhoneVerification } from '../user/verified-phone.ts';

/** feedbacks/{id}. The server sets the sender's name and number, and adds each image when its upload ends. */
export interface Feedback extends PhoneVerification {
  userId: string;
  userName: string;
  userPhone: string;
  description: string;
  images: readonly FeedbackImage[];
  createdAt: Date;
}

export interface FeedbackImage {
  /** The file name of the upload, which is the same when a client repeats it. */
  name?: string;
  url: string;
  /** A smaller copy. */
  mob?: string;
}

export const MAX_FEEDBACK_IMAGES = 5;
export const MAX_FEEDBACK_CHARACTERS = 5000;
