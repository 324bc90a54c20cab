/** To the nearest hundredth, halves away from zero. 1.005 is stored a hair too small, and still becomes 1.01. */
export const roundMoney = (amount: number) =>
  (Math.sign(amount) * Math.round(Number((Math.abs(amount) * 100).toPrecision(15)))) / 100;
