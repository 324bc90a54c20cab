import { inject, LOCALE_ID, Pipe, type PipeTransform } from '@angular/core';

/** A currency's symbol, e.g. as an input prefix: `'INR' | currencySymbol` is ₹. For amounts use `currency`. */
@Pipe({ name: 'currencySymbol' })
export class CurrencySymbolPipe implements PipeTransform {
  private readonly locale = inject(LOCALE_ID);

  transform(code: string, form: 'narrow' | 'wide' = 'narrow', locale = this.locale): string {
    if (!/^[a-z]{3}$/i.test(code)) return code;
    const currencyDisplay = form === 'narrow' ? 'narrowSymbol' : 'symbol';
    const amount = new Intl.NumberFormat(locale, { style: 'currency', currency: code, currencyDisplay });
    return amount.formatToParts(0).find(({ type }) => type === 'currency')?.value ?? code;
  }
}
