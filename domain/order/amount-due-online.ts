import { roundMoney } from '../pricing/round-money.ts';
import type { Order } from './order.ts';

type PaymentAmounts = Pick<Order, 'totalAmountToPaid' | 'walletAmount' | 'cashbackAmount' | 'partialPayment'>;

/** Returns the amount that the payment gateway charges. The rest is paid from the wallet or in cash. */
export const amountDueOnline = ({
  totalAmountToPaid,
  walletAmount = 0,
  cashbackAmount = 0,
  partialPayment,
}: PaymentAmounts): number =>
  partialPayment?.status
    ? partialPayment.online.amount
    : roundMoney(totalAmountToPaid - walletAmount - cashbackAmount);
