import { inject, Pipe, type PipeTransform } from '@angular/core';
import { DateLocale } from '#app/platform/labels/date-locale';

/** Formats a number in the app language: `1234.56 | localNumber` is "1,235", and "1.235" in German. */
@Pipe({ name: 'localNumber', pure: false /* the language can change while a page is open */ })
export class LocalNumberPipe implements PipeTransform {
  private readonly locale = inject(DateLocale).current;

  transform(value: number | undefined, maximumFractionDigits = 0): string {
    return value?.toLocaleString(this.locale(), { maximumFractionDigits }) ?? '';
  }
}
