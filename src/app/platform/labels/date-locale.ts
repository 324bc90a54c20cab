import { computed, inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** The `Intl` locale of the current language. Falls back to English if the device has no month names for it. */
@Service()
export class DateLocale {
  readonly current = computed(() => {
    const language = this.language() ?? 'en';
    // Browsers list a few languages as supported without having their data, and format September as "M09".
    const [supported] = Intl.DateTimeFormat.supportedLocalesOf(language);
    if (!supported || /^M\d/.test(new Intl.DateTimeFormat(supported, { month: 'short' }).format()))
      return 'en';
    // Always use Latin digits, as prices and phone numbers do, and the Gregorian calendar.
    return `${supported}-u-ca-gregory-nu-latn`;
  });

  private readonly language = inject(TranslateService).currentLang;
}
