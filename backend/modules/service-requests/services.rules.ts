import { isDeepStrictEqual } from 'node:util';
import { MAX_DAYS_AHEAD } from '#domain/delivery/delivery-settings';
import { isPlainObject } from '#domain/cloud/canonical-json';
import { defaultSchedule, type Service } from '#domain/service/service';
import { sortWeekdays } from '#domain/time/weekdays';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import { publicView, type Rules } from '#backend/engine/access/rules';
import type { Created, Updated } from '#backend/engine/store/change';
import {
  isAmount,
  isBoolean,
  isDate,
  isRichText,
  isText,
  listOf,
  mapOf,
  objectWith,
} from '#backend/engine/access/validators';

export const canEditServices = (caller: Caller) => hasPermission(caller, 'all-services');

export const isTimeSlot = objectWith({ start: isText, end: isText });

const fieldRules = settingsWriteRules<Service>(canEditServices, {
  name: isText,
  description: isRichText,
  imageMandatory: isBoolean,
  banner: mapOf(isText),
  schedule: objectWith({
    active: isBoolean,
    mandatory: isBoolean,
    maxDays: value => Number.isInteger(value) && isAmount(value) && Number(value) <= MAX_DAYS_AHEAD,
    days: listOf(isText, 7),
    timeSchedules: listOf(isTimeSlot),
  }),
  regionId: listOf(isText, 1000),
  createdAt: isDate,
});

/** services/{id} */
export const servicesRules = {
  view: publicView,
  create: saveService,
  update: saveService,
  delete: canEditServices,
} satisfies Rules<Service>;

function saveService(caller: Caller, change: Created<Service> | Updated<Service>): boolean {
  const { before, after } = change;
  // An imported schedule can lack fields. The editor shows their defaults, and sends only what was edited.
  if (isPlainObject(after.schedule) && !isDeepStrictEqual(before?.schedule, after.schedule))
    after.schedule = { ...defaultSchedule, ...after.schedule };
  if (!fieldRules.update(caller, change)) return false;
  // An edited list gets its new days at the end.
  const { schedule } = change.after;
  if (schedule?.days) change.after.schedule = { ...schedule, days: sortWeekdays(schedule.days) };
  return true;
}
