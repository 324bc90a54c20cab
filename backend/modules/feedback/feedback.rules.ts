import { ApiError } from '#domain/cloud/api-error';
import type { ContactRequest } from '#domain/feedback/contact-request';
import { MAX_FEEDBACK_CHARACTERS, type Feedback } from '#domain/feedback/feedback';
import { defaultUserName } from '#domain/user/user';
import { hasPermission, isSignedIn, type Caller } from '#backend/engine/access/caller';
import { changesAreValid } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';
import { isDate, isFilledText, isText, listOf } from '#backend/engine/access/validators';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';
import { readContact } from '../users/read-contact.ts';

const feedbackPerUser = new SharedRateLimiter('feedback', 10, minutes(60));

const staffView = (caller: Caller) => hasPermission(caller, 'all-feedbacks') || undefined;

const isDescription = isFilledText(MAX_FEEDBACK_CHARACTERS);

/** feedbacks/{id} */
export const feedbackRules = {
  view: staffView,
  create: async (caller, change, tx) => {
    const { after } = change;
    const isValid =
      isSignedIn(caller) &&
      after.userId === caller.uid &&
      isDescription(after.description) &&
      changesAreValid(change, {
        userId: isText,
        userName: isText,
        userPhone: isText,
        description: isDescription,
        images: listOf(isText, 0),
        createdAt: isDate,
      });
    if (!isValid) return false;
    if (!(await feedbackPerUser.tryConsume(tx, caller.uid))) throw new ApiError('too-many');
    // Staff must be able to trust the sender, and a date in the future would stay at the top of their list.
    const { name, phoneNo, isPhoneVerified } = await readContact(caller.uid, tx);
    // Without a name, staff see the number.
    const userName = name === defaultUserName ? '' : name;
    Object.assign(after, { userName, userPhone: phoneNo, isPhoneVerified, images: [], createdAt: tx.now });
    return true;
  },
  // Feedback cannot be edited. A client that missed the response sends it again, and the stored one is kept.
  update: ({ uid }, change) => {
    const { before, after } = change;
    change.after = before;
    return uid === before.userId && after.description === before.description;
  },
} satisfies Rules<Feedback>;

/** contactUs/{id}: written by `sendContactRequest`. */
export const contactRequestRules = { view: staffView } satisfies Rules<ContactRequest>;
