import type { WithId } from '#domain/cloud/values';
import type { ContactRequest } from '#domain/feedback/contact-request';
import type { Feedback } from '#domain/feedback/feedback';

export interface FeedbackTopics {
  /** The images are data URLs. A retry has the same id. */
  'feedback:saveFeedback': [id: string, description: string, images: readonly { url: string }[]];
  'feedback:saveFeedbackSuccess': [];

  // Staff only. Both lists are newest first.
  'feedback:getFeedbacks': [limit?: number];
  'feedback:publishFeedbacks': [feedbacks: WithId<Feedback>[]];
  'feedback:getContactRequests': [limit?: number];
  'feedback:publishContactRequests': [requests: WithId<ContactRequest>[]];
}
