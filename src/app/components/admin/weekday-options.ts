import { computed, inject, type Signal } from '@angular/core';
import { weekdays } from '#domain/time/weekdays';
import { DateLocale } from '#app/platform/labels/date-locale';
import type { SelectOption } from './form/select-field.component.ts';

/** The weekdays in the app language, for editors of a schedule. */
export function weekdayOptions(): Signal<readonly SelectOption[]> {
  const locale = inject(DateLocale).current;
  return computed(() => {
    const { format } = new Intl.DateTimeFormat(locale(), { weekday: 'short' });
    return weekdays.map((id, index) => ({ id, name: format(new Date(2023, 0, 1 + index)) })); // starts on a Sunday
  });
}
