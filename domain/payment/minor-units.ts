// From the gateways' currency lists. `Intl` differs: it reports no decimals for PKR, IDR, COP and HUF.
const withoutDecimals = 'BIF CLP DJF GNF JPY KMF KRW MGA PYG RWF VND VUV XAF XOF XPF'.split(' ');
const withThreeDecimals = 'BHD JOD KWD OMR TND'.split(' ');

/** The decimals in which gateways count a currency. */
export function currencyDecimals(currency: string): number {
  const code = currency.toUpperCase();
  if (withoutDecimals.includes(code)) return 0;
  return withThreeDecimals.includes(code) ? 3 : 2;
}

/** Converts an amount to the integer that gateways count in: 119.99 INR is 11999, and 120 JPY is 120. */
export const toMinorUnits = (amount: number, currency: string): number =>
  Math.round(amount * 10 ** currencyDecimals(currency));

export const fromMinorUnits = (minorUnits: number, currency: string): number =>
  minorUnits / 10 ** currencyDecimals(currency);
