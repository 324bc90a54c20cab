/** feedbacks/{id}. The server sets the sender's name and number, and adds each image when its upload ends. */
export interface Feedback {
  userId: string;
  userName: string;
  userPhone: string;
  description: string;
  images: readonly FeedbackImage[];
  createdAt: Date;
}

export interface FeedbackImage {
  url: string;
  /** A smaller copy. */
  mob?: string;
}

export const MAX_FEEDBACK_IMAGES = 5;
export const MAX_FEEDBACK_CHARACTERS = 5000;
