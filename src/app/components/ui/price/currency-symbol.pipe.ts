import { Pipe, type PipeTransform } from '@angular/core';

/** A currency's symbol, e.g. as an input prefix: `'INR' | currencySymbol` is ₹. For amounts use `currency`. */
@Pipe({ name: 'currencySymbol' })
export class CurrencySymbolPipe implements PipeTransform {
  transform(code: string): string {
    if (!/^[a-z]{3}$/i.test(code)) return code;
    const options = { style: 'currency', currency: code, currencyDisplay: 'narrowSymbol' } as const;
    const parts = new Intl.NumberFormat('en', options).formatToParts(0);
    return parts.find(({ type }) => type === 'currency')!.value;
  }
}
