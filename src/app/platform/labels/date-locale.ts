import { computed, inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** The `Intl` locale of the current language. To write dates and durations, use `TimeFormat`. */
@Service()
export class DateLocale {
  /** Undefined if the device does not have the words of the language. */
  readonly known = computed(() => {
    const language = this.language() ?? 'en';
    // Browsers list a few languages as supported without having their data, and format September as "M09".
    const [supported] = Intl.DateTimeFormat.supportedLocalesOf(language);
    if (!supported || /^M\d/.test(new Intl.DateTimeFormat(supported, { month: 'short' }).format()))
      return undefined;
    // Always use Latin digits, as prices and phone numbers do, and the Gregorian calendar.
    return `${supported}-u-ca-gregory-nu-latn`;
  });
  /** Falls back to English. */
  readonly current = computed(() => this.known() ?? 'en');

  private readonly language = inject(TranslateService).currentLang;
}
