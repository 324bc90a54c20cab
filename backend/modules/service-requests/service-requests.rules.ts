import { ApiError } from '#domain/cloud/api-error';
import { defaultSchedule } from '#domain/service/service';
import { fitsSchedule, MAX_REQUEST_CHARACTERS, type ServiceRequest } from '#domain/service/service-request';
import { isFeatureOn } from '#domain/settings/shop-offer';
import { readSettings } from '#domain/settings/read-settings';
import { hasPermission, isAdmin, isShopper, isSignedIn } from '#backend/engine/access/caller';
import { changesAreValid } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';
import {
  isDate,
  isFilledText,
  isText,
  listOf,
  nullable,
  objectWith,
  oneOf,
} from '#backend/engine/access/validators';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';
import { isId } from '../arguments.ts';
import { readContact } from '../users/read-contact.ts';
import { isTimeSlot } from './services.rules.ts';

const requestsPerUser = new SharedRateLimiter('serviceRequests', 10, minutes(60));

const isDescription = isFilledText(MAX_REQUEST_CHARACTERS);

/** serviceRequests/{id}: customers send and read their own, staff read all, and only administrators complete one. */
export const serviceRequestsRules = {
  view: caller => {
    if (hasPermission(caller, 'service-requests')) return {};
    return isSignedIn(caller) ? { userId: caller.uid } : undefined;
  },
  scope: ({ userId }) => (userId ? [['userId', '==', userId]] : []),

  create: async (caller, change, tx) => {
    const { after } = change;
    const isValid =
      isShopper(caller) &&
      after.userId === caller.uid &&
      isId(after.serviceId) &&
      isDescription(after.response) &&
      changesAreValid(change, {
        serviceId: isId,
        serviceName: isText,
        response: isDescription,
        responseAt: isDate,
        status: oneOf('Uploading', 'Pending'),
        schedule: objectWith({ date: nullable(isDate), time: nullable(isTimeSlot) }),
        attachments: listOf(isText, 0),
        userId: isText,
        userName: isText,
        userPhone: isText,
      });
    if (!isValid || !(await isFeatureOn('services', tx))) return false;
    const service = await tx.read(`services/${after.serviceId}`);
    const isUploading = after.status === 'Uploading';
    if (!service || (service.imageMandatory && !isUploading)) return false;

    const { date = null, time = null } = after.schedule ?? {};
    const { timeZone } = await readSettings(tx, 'settings/environment');
    if (!fitsSchedule({ date, time }, service.schedule ?? defaultSchedule, tx.now, timeZone)) return false;
    if (!(await requestsPerUser.tryConsume(tx, caller.uid))) throw new ApiError('too-many');

    // Staff call this number and sort by this date, so neither is taken from the client.
    const { name, phoneNo, isPhoneVerified } = await readContact(caller.uid, tx);
    Object.assign(after, {
      serviceName: service.name,
      responseAt: tx.now,
      status: isUploading ? 'Uploading' : 'Pending',
      schedule: { date, time: time && { start: time.start, end: time.end } },
      attachments: [],
      userName: name,
      userPhone: phoneNo,
      isPhoneVerified,
    } satisfies Partial<ServiceRequest>);
    return true;
  },

  update: async (caller, change, tx) => {
    if (isAdmin(caller)) return changesAreValid(change, { status: oneOf('Completed') });
    const { before, after } = change;
    return (
      before.userId === caller.uid &&
      before.status === 'Uploading' &&
      changesAreValid(change, { status: oneOf('Pending') }) &&
      (!!after.attachments?.length || !(await tx.read(`services/${after.serviceId}`))?.imageMandatory)
    );
  },
} satisfies Rules<ServiceRequest, { userId?: string }>;
