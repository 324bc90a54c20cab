import { inject, Pipe, type PipeTransform } from '@angular/core';
import { DateLocale } from '#app/platform/labels/date-locale';

/**
 * Shows how long an instant delivery takes, which orders store as an English text, in the app language: `'2 hrs' | instantTime`
 * is "2 Std." in German.
 */
@Pipe({ name: 'instantTime', pure: false /* the language can change while a page is open */ })
export class InstantTimePipe implements PipeTransform {
  private readonly locale = inject(DateLocale).current;

  transform(text = ''): string {
    const [, amount, unit] = /^([\d.]+) (hrs|mins)$/.exec(text) ?? [];
    if (!amount || this.locale().startsWith('en')) return text;
    return Number(amount).toLocaleString(this.locale(), {
      style: 'unit',
      unit: unit === 'hrs' ? 'hour' : 'minute',
      unitDisplay: 'short',
    });
  }
}
