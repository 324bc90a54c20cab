import { MAX_DAYS_AHEAD } from '#domain/delivery/delivery-settings';
import type { Service } from '#domain/service/service';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import { publicView, type Rules } from '#backend/engine/access/rules';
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

/** services/{id} */
export const servicesRules = {
  view: publicView,
  ...settingsWriteRules<Service>(canEditServices, {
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
  }),
  delete: canEditServices,
} satisfies Rules<Service>;
