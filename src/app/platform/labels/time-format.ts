import { formatDate } from '@angular/common';
import { inject, Service } from '@angular/core';
import { getMonths } from '#domain/membership/membership-item';
import { DateLocale } from './date-locale.ts';
import type { LabelKey } from './label-keys.ts';
import { LabelService } from './label.service.ts';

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

/** Writes dates, durations and distances in the app language, with the words of its labels where the device has none. */
@Service()
export class TimeFormat {
  private readonly labels = inject(LabelService);
  private readonly locale = inject(DateLocale);

  /** English follows the pattern exactly. Other languages show the same fields in their locale's order. */
  date(date: Date | string, pattern = 'd MMM yyyy'): string {
    const locale = this.locale.known();
    if (!locale) return formatDate(date, this.withNames(pattern, new Date(date)), 'en');
    if (locale.startsWith('en')) return formatDate(date, pattern, 'en');
    const options: Intl.DateTimeFormatOptions = {};
    for (const token of pattern.match(/([a-z])\1*/gi) ?? []) Object.assign(options, TOKEN_OPTIONS[token]);
    return new Intl.DateTimeFormat(locale, options).format(new Date(date));
  }

  duration(count: number, unit: 'hour' | 'minute'): string {
    const locale = this.locale.known();
    return locale
      ? count.toLocaleString(locale, { style: 'unit', unit, unitDisplay: 'short' })
      : this.labels.get(`TIME.${unit}`, { count });
  }

  /** The length of a plan: "3 Months". */
  months(count: number): string {
    const locale = this.locale.known();
    return locale
      ? getMonths(count, locale)
      : this.labels.get(count === 1 ? 'TIME.month' : 'TIME.months', { count });
  }

  /** The length of a road: "1.2 km". */
  distance(value: number, unit: 'kilometer' | 'mile'): string {
    const locale = this.locale.known();
    const digits = { maximumFractionDigits: 1 };
    if (locale) return value.toLocaleString(locale, { style: 'unit', unit, ...digits });
    const count = value.toLocaleString('en', digits);
    return unit === 'mile'
      ? this.labels.get('SHARED.miles', { count })
      : this.labels.get('CO_WIDGET_VENDOR.distance', { km: count });
  }

  /** Puts the month, the weekday and the half of the day into the pattern, in quotes. */
  private withNames(pattern: string, date: Date): string {
    const pick = (names: LabelKey, index = 0) => `'${this.labels.get(names).split(',')[index]!}'`;
    return pattern.replace(/MMMM?|EEEE?|a/g, token => {
      if (token === 'a') return pick(date.getHours() < 12 ? 'TIME.am' : 'TIME.pm');
      if (token.startsWith('M')) return pick('TIME.month_names', date.getMonth());
      return pick(token === 'EEEE' ? 'TIME.weekday_names' : 'TIME.short_weekday_names', date.getDay());
    });
  }
}
