import { formatDate } from '@angular/common';
import { inject, Pipe, type PipeTransform } from '@angular/core';
import { DateLocale } from '#app/platform/labels/date-locale';

/** The Intl options that correspond to each token of a date pattern. */
const TOKEN_OPTIONS: Record<string, Intl.DateTimeFormatOptions> = {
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
  ss: { second: '2-digit' },
};

/**
 * Formats a date in the app language: `order.createdAt | localDate` is "5 Mar 2026". English follows
 * the pattern exactly. Other languages show the same fields in their locale's order.
 */
@Pipe({ name: 'localDate', pure: false /* the language can change while a page is open */ })
export class LocalDatePipe implements PipeTransform {
  private readonly locale = inject(DateLocale).current;

  transform(date: Date | string, pattern = 'd MMM yyyy'): string {
    if (this.locale().startsWith('en')) return formatDate(date, pattern, 'en');
    const options: Intl.DateTimeFormatOptions = {};
    for (const token of pattern.match(/([a-z])\1*/gi) ?? []) Object.assign(options, TOKEN_OPTIONS[token]);
    return new Intl.DateTimeFormat(this.locale(), options).format(new Date(date));
  }
}
