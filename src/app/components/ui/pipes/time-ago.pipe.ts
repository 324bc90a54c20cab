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

/** Formats a date as relative time: "3 days ago". */
@Pipe({ name: 'timeAgo' })
export class TimeAgoPipe implements PipeTransform {
  transform(date: Date | string | null | undefined): string | null | undefined {
    if (!date) return date as '' | null | undefined;
    const seconds = Math.floor((Date.now() - new Date(date).getTime()) / 1000);
    if (seconds < 29) return 'Just now';
    const [unit, length] = units.find(([, length]) => seconds >= length) ?? units[6];
    const count = Math.floor(seconds / length);
    return `${count} ${unit}${count === 1 ? '' : 's'} ago`;
  }
}
