import { computed, inject, type Signal } from '@angular/core';
import { weekdays } from '#domain/time/weekdays';
import { TimeFormat } from '#app/platform/labels/time-format';
import type { SelectOption } from './form/select-field.component.ts';

/** The weekdays in the app language, for editors of a schedule. */
export function weekdayOptions(): Signal<readonly SelectOption[]> {
  const format = inject(TimeFormat);
  return computed(
    () => weekdays.map((id, index) => ({ id, name: format.date(new Date(2023, 0, 1 + index), 'EEE') })), // starts on a Sunday
  );
}
