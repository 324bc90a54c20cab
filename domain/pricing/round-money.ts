let currencyDecimals = 2;

/** Sets the currency in which all amounts are. A shop has only one, which the app and the server read from its settings. */
export function setCurrency(currency: string): void {
  const { maximumFractionDigits = 2 } = new Intl.NumberFormat('en', {
    style: 'currency',
    currency,
  }).resolvedOptions();
  // Some gateways do not accept the third decimal of a dinar.
  currencyDecimals = Math.min(2, maximumFractionDigits);
}

/** Rounds an amount to what can be paid, such as whole yen, half away from zero. */
export const roundMoney = (amount: number) => roundTo(currencyDecimals, amount);

/** Corrects floating-point error, so with two decimals 1.005 becomes 1.01. */
export function roundTo(decimals: number, value: number): number {
  const factor = 10 ** decimals;
  return (Math.sign(value) * Math.round(Number((Math.abs(value) * factor).toPrecision(15)))) / factor;
}
