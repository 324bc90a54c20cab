import type { FormSubmission, Widget } from '#domain/page/widget';
import { isSignedIn } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isDate, isText } from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';

/** forms/{id}: what people have answered; the back office alone reads it all. */
export const submittedFormsRules = {
  view: caller => (isSignedIn(caller) ? caller.uid : undefined),
  scope: uid => [['userId', '==', uid]],
  create: async (caller, change, tx) =>
    isSignedIn(caller) &&
    change.after.userId === caller.uid &&
    changesAreValid(change, { formData: answers, widgetId: isText, userId: isText, createdAt: isDate }) &&
    !(await isClosedTo(change.after, tx)),
} satisfies Rules<FormSubmission, string>;

const answers = (value: unknown) =>
  typeof value === 'object' && value !== null && JSON.stringify(value).length <= 50_000;

/** Most forms are filled in once. */
async function isClosedTo({ widgetId, userId }: FormSubmission, tx: Transaction): Promise<boolean> {
  const form = await tx.read<Widget>(`widgets/${widgetId}`);
  if (!form || form.multipleSubmissions) return !form;
  const own = await tx.list('forms', {
    where: [
      ['userId', '==', userId],
      ['widgetId', '==', widgetId],
    ],
  });
  return own.length > 0;
}
