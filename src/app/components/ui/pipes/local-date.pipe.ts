import { formatDate } from '@angular/common';
import { inject, Pipe, type PipeTransform } from '@angular/core';
import { DateLocale } from '#app/platform/labels/date-locale';

/** What the parts of a pattern ask for. */
const asked: Record<string, Intl.DateTimeFormatOptions> = {
  EEE: { weekday: 'short' },
  EEEE: { weekday: 'long' },
  d: { day: 'numeric' },
  dd: { day: '2-digit' },
  MM: { month: '2-digit' },
  MMM: { month: 'short' },
  MMMM: { month: 'long' },
  yyyy: { year: 'numeric' },
  h: { hour: 'numeric' },
  hh: { hour: '2-digit' },
  mm: { minute: '2-digit' },
};

/**
 * A date for people: `order.createdAt | localDate: 'd MMM yyyy'`. English follows the pattern to the letter; the other
 * languages show the same parts, in the order in which they are written there.
 */
@Pipe({ name: 'localDate', pure: false /* the language changes under open screens */ })
export class LocalDatePipe implements PipeTransform {
  private readonly locale = inject(DateLocale).current;

  transform(moment: Date | string, pattern: string): string {
    if (this.locale().startsWith('en')) return formatDate(moment, pattern, 'en');
    const parts = pattern.match(/([a-z])\1*/gi)?.map(part => asked[part]);
    return new Intl.DateTimeFormat(this.locale(), Object.assign({}, ...(parts ?? []))).format(
      new Date(moment),
    );
  }
}
