import { ApiError } from '#domain/cloud/api-error';
import { isValidFormData } from '#domain/page/form-answer';
import type { FormSubmission } from '#domain/page/widget';
import { isSignedIn } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isDate, isText } from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';

/** Several people can answer with one account, as at a tablet in the shop. */
const submissionsPerUser = new SharedRateLimiter('formSubmissions', 60, minutes(60));

/** forms/{id}: form submissions. Users read their own; only the admin CLI reads all of them. */
export const submittedFormsRules = {
  view: caller => (isSignedIn(caller) ? caller.uid : undefined),
  scope: uid => [['userId', '==', uid]],
  create: async (caller, change, tx) => {
    const isValid =
      isSignedIn(caller) &&
      change.after.userId === caller.uid &&
      changesAreValid(change, {
        formData: isFormData,
        widgetId: isText,
        userId: isText,
        createdAt: isDate,
      }) &&
      (await isAccepted(change.after, tx));
    if (isValid && !(await submissionsPerUser.tryConsume(tx, caller.uid))) throw new ApiError('too-many');
    return isValid;
  },
} satisfies Rules<FormSubmission, string>;

const isFormData = (value: unknown) =>
  typeof value === 'object' && value !== null && JSON.stringify(value).length <= 50_000;

/** Whether the form exists and takes these answers. Some forms accept only one submission from each user. */
async function isAccepted({ widgetId, userId, formData }: FormSubmission, tx: Transaction): Promise<boolean> {
  const form = await tx.read(`widgets/${widgetId}`);
  if (!form?.inputs || !isValidFormData(form.inputs, formData)) return false;
  if (form.multipleSubmissions) return true;
  const submissions = await tx.list('forms', {
    where: [
      ['userId', '==', userId],
      ['widgetId', '==', widgetId],
    ],
  });
  return submissions.length === 0;
}
