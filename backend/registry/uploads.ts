import { catalogUploadRules } from '#backend/modules/catalog/catalog.uploads';
import { chatUploadRules } from '#backend/modules/chat/chat.uploads';
import { contentUploadRules } from '#backend/modules/content/content.uploads';
import { feedbackUploadRules } from '#backend/modules/feedback/feedback.uploads';
import { orderUploadRules } from '#backend/modules/orders/orders.uploads';
import { paymentUploadRules } from '#backend/modules/payments/payments.uploads';
import { ratingUploadRules } from '#backend/modules/ratings/ratings.uploads';
import { serviceUploadRules } from '#backend/modules/service-requests/service-requests.uploads';
import { userUploadRules } from '#backend/modules/users/users.uploads';
import type { UploadRule } from '#backend/services/storage/upload-rule';

/** Upload rules by path pattern. An upload to any other path is rejected. */
export const uploadRules: readonly UploadRule[] = [
  ...catalogUploadRules,
  ...chatUploadRules,
  ...contentUploadRules,
  ...feedbackUploadRules,
  ...orderUploadRules,
  ...paymentUploadRules,
  ...ratingUploadRules,
  ...serviceUploadRules,
  ...userUploadRules,
];
