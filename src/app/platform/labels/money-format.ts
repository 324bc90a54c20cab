import { DEFAULT_CURRENCY_CODE, inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { textDirection } from '#domain/language/text-direction';
import { formatMoney } from '#domain/pricing/format-money';

/**
 * Formats amounts in the shop's currency and the current language. Templates use the `currency` pipe. In right-to-left
 * languages an amount is isolated, so that "95.00 ₹" has the same order alone, after a sign and inside a sentence.
 */
@Service()
export class MoneyFormat {
  private readonly currency = inject(DEFAULT_CURRENCY_CODE);
  private readonly language = inject(TranslateService).currentLang;

  format(amount: number): string {
    const language = this.language() ?? 'en';
    const text = formatMoney(amount, this.currency, language);
    return textDirection(language) === 'rtl' ? `\u2066${text}\u2069` : text;
  }
}
