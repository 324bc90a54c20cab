import { Pipe, type PipeTransform } from '@angular/core';
import { to24Hour } from '#domain/time/day-time';
import { LocalDatePipe } from './local-date.pipe.ts';

/** Shows a stored time of day as the app language writes it: `'02:30 PM' | dayTime` is "14:30" in German. */
@Pipe({ name: 'dayTime', pure: false /* the language can change while a page is open */ })
export class DayTimePipe extends LocalDatePipe implements PipeTransform {
  override transform(time: string): string {
    const clockTime = to24Hour(time);
    return clockTime ? super.transform(`2000-01-01T${clockTime}`, 'hh:mm a') : time;
  }
}
