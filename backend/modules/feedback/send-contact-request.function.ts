import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import {
  findInvalidField,
  MAX_CONTACT_CHARACTERS,
  type ContactRequest,
} from '#domain/feedback/contact-request';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter, tryConsumeAll, visitorQuotas } from '#backend/services/shared-rate-limiter';
import { idSchema } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';
import { isOwnNumber } from '../users/read-contact.ts';

const requestsPerSender = new SharedRateLimiter('contactRequests', 10, minutes(60));
const requestsPerAllocation = new SharedRateLimiter('contactRequestsPerAllocation', 20, minutes(60));

/** Stores a message from the contact form. A function rather than a write rule, to limit guests by IP address. */
export const sendContactRequest = callable({
  name: 'contact-sendRequest',
  allow: allowAnyone,
  input: z.object({
    /** Idempotency key: a retry after a lost response stores nothing more. */
    id: idSchema,
    name: z.string().max(MAX_CONTACT_CHARACTERS.name),
    phoneNo: z.string().max(MAX_CONTACT_CHARACTERS.phoneNo),
    email: z.string().max(MAX_CONTACT_CHARACTERS.email),
    reason: z.string().max(MAX_CONTACT_CHARACTERS.reason),
  }),
  run: async ({ id, ...form }, { caller, clientIp, backend: { store } }) => {
    const invalidField = findInvalidField(form);
    if (invalidField) throw new ApiError('invalid', `${invalidField}: too short or malformed`);
    // A repeated request must not count again.
    if (await store.read(`contactUs/${id}`)) return;
    const sender = { uid: caller.uid, address: clientIp };
    const quotas = visitorQuotas(requestsPerSender, requestsPerAllocation, sender);
    if (!(await tryConsumeAll(store, quotas))) throw new ApiError('too-many');
    await store.transaction(async tx => {
      if (await tx.read(`contactUs/${id}`)) return;
      const user = caller.uid ? await tx.read(`users/${caller.uid}`) : undefined;
      const isPhoneVerified = !!user && (await isOwnNumber(form.phoneNo, user, tx));
      const request: ContactRequest = { ...form, isPhoneVerified, createdAt: tx.now };
      await tx.set(`contactUs/${id}`, request);
    });
  },
});
