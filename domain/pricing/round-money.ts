import { currencyDecimals } from '../payment/minor-units.ts';

/**
 * Currencies that are paid in whole units, although gateways count them in hundredths. They are listed because `Intl`
 * differs between browsers, and the app and the server have to agree on a total.
 */
const paidInWholeUnits = 'AFN ALL COP HUF IDR IQD IRR ISK KPW LAK LBP MMK PKR SLL SOS SYP UGX YER'.split(' ');

let currency = 'INR';
let decimals = 2;

/** Sets the currency in which all amounts are. A shop has only one, which the app and the server read from its settings. */
export function setCurrency(code: string): void {
  currency = code;
  decimals = payableDecimals(code);
}

export const shopCurrency = (): string => currency;

/** The decimals in which an amount can be paid. Some gateways do not accept the third one of a dinar. */
export const payableDecimals = (currency: string): number =>
  paidInWholeUnits.includes(currency) ? 0 : Math.min(2, currencyDecimals(currency));

/** The smallest amount that can be paid: a paisa, a cent or a whole yen. */
export const smallestAmount = (): number => 10 ** -decimals;

/** Rounds an amount to what can be paid, such as whole yen, half away from zero. */
export const roundMoney = (amount: number) => roundTo(decimals, amount);

/** Corrects floating-point error, so with two decimals 1.005 becomes 1.01, and -0.001 becomes 0, which is not shown as -0. */
export function roundTo(decimals: number, value: number): number {
  const factor = 10 ** decimals;
  return (Math.sign(value) * Math.round(Number((Math.abs(value) * factor).toPrecision(15)))) / factor + 0;
}
