import { payableDecimals, roundTo } from './round-money.ts';

const formats = new Map<string, Intl.NumberFormat>();

/**
 * Formats an amount as readers of the language write it in the currency's country: ₹12,34,567.89 in English, 19,90 € in
 * German, CHF 19.90 in Switzerland. The digits are always Latin, as in phone numbers and input fields. A price is shown as
 * it is charged: 2.880 for 2.875 dinars.
 */
export function formatMoney(amount: number, currency: string, language = 'en'): string {
  const key = `${language} ${currency}`;
  let format = formats.get(key);
  if (!format) {
    // A currency's code begins with its country's: INR, CHF. Unknown ones, such as the EU of EUR, have no effect.
    const locale = `${language.split('-')[0]!}-${currency.slice(0, 2)}-u-nu-latn`;
    format = new Intl.NumberFormat(locale, {
      style: 'currency',
      currency,
      currencyDisplay: 'narrowSymbol',
      signDisplay: 'negative', // no minus sign before an amount that rounds to zero
    });
    formats.set(key, format);
  }
  return format.format(roundTo(payableDecimals(currency), amount));
}
