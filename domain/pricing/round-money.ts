/** Rounds to two decimals, half away from zero. Corrects floating-point error, so 1.005 becomes 1.01. */
export const roundMoney = (amount: number) =>
  (Math.sign(amount) * Math.round(Number((Math.abs(amount) * 100).toPrecision(15)))) / 100;
