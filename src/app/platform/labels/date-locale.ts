import { computed, inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** The current language as `Intl` wants it. English where the phone does not know the language's months. */
@Service()
export class DateLocale {
  readonly current = computed(() => {
    const language = this.language() ?? 'en';
    // Of a few languages a browser knows no more than the name, and calls September "M09".
    const [known] = Intl.DateTimeFormat.supportedLocalesOf(language);
    if (!known || /^M\d/.test(new Intl.DateTimeFormat(known, { month: 'short' }).format())) return 'en';
    // Everywhere the digits of prices and phone numbers, and the years of the shop.
    return `${known}-u-ca-gregory-nu-latn`;
  });

  private readonly language = inject(TranslateService).currentLang;
}
