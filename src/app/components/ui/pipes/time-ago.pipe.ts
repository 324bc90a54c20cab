import { Pipe, type PipeTransform } from '@angular/core';

const units = [
  ['year', 365 * 24 * 60 * 60],
  ['month', 30 * 24 * 60 * 60],
  ['week', 7 * 24 * 60 * 60],
  ['day', 24 * 60 * 60],
  ['hour', 60 * 60],
  ['minute', 60],
  ['second', 1],
] as const;

/** Formats a date as relative time: "3 days ago". `justNow` is the text for the first seconds. */
@Pipe({ name: 'timeAgo' })
export class TimeAgoPipe implements PipeTransform {
  transform(
    date: Date | string | null | undefined,
    locale: string,
    justNow: string,
    now = new Date(),
  ): string | null | undefined {
    if (!date) return date as '' | null | undefined;
    const seconds = Math.floor((now.getTime() - new Date(date).getTime()) / 1000);
    if (seconds < 29) return justNow;
    const [unit, length] = units.find(([, length]) => seconds >= length) ?? units[6];
    return new Intl.RelativeTimeFormat(locale).format(-Math.floor(seconds / length), unit);
  }
}
