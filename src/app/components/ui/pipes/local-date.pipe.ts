import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TimeFormat } from '#app/platform/labels/time-format';

/** Formats a date in the app language: `order.createdAt | localDate` is "5 Mar 2026". */
@Pipe({ name: 'localDate', pure: false /* the language can change while a page is open */ })
export class LocalDatePipe implements PipeTransform {
  private readonly format = inject(TimeFormat);

  transform(date: Date | string, pattern?: string): string {
    return this.format.date(date, pattern);
  }
}
