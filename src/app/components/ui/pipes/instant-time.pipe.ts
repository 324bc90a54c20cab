import { inject, Pipe, type PipeTransform } from '@angular/core';
import { parseInstantTime } from '#domain/delivery/delivery-methods';
import { DateLocale } from '#app/platform/labels/date-locale';
import { TimeFormat } from '#app/platform/labels/time-format';

/**
 * Shows how long an instant delivery takes, which orders store as an English text, in the app language: `'2 hrs' | instantTime`
 * is "2 Std." in German.
 */
@Pipe({ name: 'instantTime', pure: false /* the language can change while a page is open */ })
export class InstantTimePipe implements PipeTransform {
  private readonly format = inject(TimeFormat);
  private readonly locale = inject(DateLocale);

  transform(text = ''): string {
    const time = parseInstantTime(text);
    if (!time || this.locale.known()?.startsWith('en')) return text;
    return this.format.duration(time.amount, time.unit);
  }
}
