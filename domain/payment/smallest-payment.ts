import { payableDecimals, shopCurrency } from '../pricing/round-money.ts';

/** From the gateways' lists, where it is more than one unit. */
const smallestPayments: Readonly<Record<string, number>> = {
  AED: 2,
  CZK: 15,
  DKK: 2.5,
  HKD: 4,
  HUF: 175,
  MXN: 10,
  MYR: 2,
  NOK: 3,
  PLN: 2,
  RON: 2,
  SEK: 3,
  THB: 10,
};

/** The smallest amount in the shop's currency that gateways accept, such as one rupee. */
export function smallestOnlinePayment(): number {
  const currency = shopCurrency();
  return smallestPayments[currency] ?? (payableDecimals(currency) ? 1 : 100);
}
