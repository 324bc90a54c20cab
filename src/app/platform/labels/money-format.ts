import { DEFAULT_CURRENCY_CODE, inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { formatMoney } from '#domain/pricing/format-money';

/** Formats amounts in the shop's currency and the current language. Templates use the `currency` pipe. */
@Service()
export class MoneyFormat {
  private readonly currency = inject(DEFAULT_CURRENCY_CODE);
  private readonly language = inject(TranslateService).currentLang;

  format(amount: number): string {
    return formatMoney(amount, this.currency, this.language() ?? 'en');
  }
}
