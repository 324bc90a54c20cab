import { Pipe, type PipeTransform } from '@angular/core';
import { parsePickupTime } from '#domain/pick-drop/pickup-time';
import { LocalDatePipe } from '../ui/pipes/local-date.pipe.ts';

/** Shows a pickup's stored date and time, which are English texts, as the app language writes them. */
@Pipe({ name: 'pickupTime', pure: false /* the language can change while a page is open */ })
export class PickupTimePipe extends LocalDatePipe implements PipeTransform {
  override transform(date: string, time: string): string {
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
    const pickupAt = parsePickupTime({ date, time }, timeZone);
    return pickupAt ? super.transform(pickupAt, 'EEE, MMM dd, yyyy, hh:mm a') : `${date}, ${time}`;
  }
}
