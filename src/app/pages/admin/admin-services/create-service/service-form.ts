import {
  applyEach,
  hidden,
  max,
  maxLength,
  min,
  required,
  validate,
  type SchemaFn,
} from '@angular/forms/signals';
import { editLists, editRows } from '#domain/cloud/row-edits';
import { MAX_DAYS_AHEAD } from '#domain/delivery/delivery-settings';
import { defaultSchedule, type Service, type ServiceSchedule } from '#domain/service/service';
import { MAX_RICH_TEXT_LENGTH, MAX_TEXT_LENGTH } from '#domain/text/text-limits';

export interface ServiceForm extends Required<Omit<Service, 'createdAt' | 'schedule'>> {
  schedule: Omit<ServiceSchedule, 'maxDays'> & { maxDays: number | null };
}

export const serviceDefaults: ServiceForm = {
  name: '',
  description: '',
  imageMandatory: true,
  banner: {},
  schedule: defaultSchedule,
  regionId: [],
};

export const serviceRules: SchemaFn<ServiceForm> = ({ name, description, schedule }) => {
  const message = 'CREATE_SERVICE.please_enter_all_service_details';
  required(name, { message });
  required(description, { message });
  maxLength(name, MAX_TEXT_LENGTH);
  maxLength(description, MAX_RICH_TEXT_LENGTH);
  // Hidden fields are not validated, so an error that cannot be seen never blocks a save.
  hidden(schedule.maxDays, { when: ({ valueOf }) => !valueOf(schedule.active) });
  hidden(schedule.days, { when: ({ valueOf }) => !valueOf(schedule.active) });
  hidden(schedule.timeSchedules, { when: ({ valueOf }) => !valueOf(schedule.active) });
  required(schedule.maxDays);
  max(schedule.maxDays, MAX_DAYS_AHEAD);
  // A customer who must choose a date needs one to choose.
  min(schedule.maxDays, ({ valueOf }) => (valueOf(schedule.mandatory) ? 1 : 0));
  validate(schedule.days, ({ value, valueOf }) =>
    valueOf(schedule.mandatory) && !value().length
      ? { kind: 'required', message: 'CREATE_SUBSCRIPTION.select_some_days_of_week' }
      : undefined,
  );
  applyEach(schedule.timeSchedules, slot => {
    required(slot.start);
    required(slot.end);
  });
};

/** Fields that a stored service lacks get their defaults, and the next save stores them. */
export const toForm = ({ schedule, ...service }: Service): Partial<ServiceForm> => ({
  ...service,
  imageMandatory: service.imageMandatory ?? false,
  schedule: schedule && structuredClone({ ...defaultSchedule, ...schedule }),
});

/** Repairs the values that escape validation while the schedule is switched off. */
export const toSchedule = ({
  maxDays,
  timeSchedules,
  ...rest
}: ServiceForm['schedule']): ServiceSchedule => ({
  ...rest,
  maxDays: Math.min(maxDays ?? defaultSchedule.maxDays, MAX_DAYS_AHEAD),
  timeSchedules: timeSchedules.filter(({ start, end }) => start && end),
});

/** Returns the changes to a stored service. Two people can edit its regions and its schedule at the same time. */
export function toChanges({ schedule, ...fields }: Partial<ServiceForm>, loaded: ServiceForm) {
  const changes = editLists(fields, loaded, 'regionId');
  if (!schedule) return changes;
  const [before, after] = [toSchedule(loaded.schedule), toSchedule(schedule)];
  // The form was filled with this object because the stored service has no schedule.
  if (loaded.schedule === defaultSchedule) return { ...changes, schedule: after };
  const values = (['active', 'mandatory', 'maxDays'] as const).filter(name => before[name] !== after[name]);
  return {
    ...changes,
    ...Object.fromEntries(values.map(name => [`schedule.${name}`, after[name]])),
    'schedule.days': editRows(before.days, after.days),
    'schedule.timeSchedules': editRows(before.timeSchedules, after.timeSchedules, 'start', 'end'),
  };
}
