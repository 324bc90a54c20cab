import { fromMinorUnits } from '#domain/payment/minor-units';

export const formatMinorUnits = ({ amount, currency }: { amount: number; currency: string }): string =>
  new Intl.NumberFormat('en', { style: 'currency', currency }).format(fromMinorUnits(amount, currency));
