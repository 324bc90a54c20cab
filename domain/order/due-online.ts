import { roundMoney } from '../pricing/round-money.ts';
import type { Order } from './order.ts';

type Due = Pick<Order, 'totalAmountToPaid' | 'walletAmount' | 'cashbackAmount' | 'partialPayment'>;

/** What a gateway takes for the order. The rest comes from the wallet, or in cash. */
export const dueOnline = ({
  totalAmountToPaid,
  walletAmount = 0,
  cashbackAmount = 0,
  partialPayment,
}: Due): number =>
  partialPayment?.status
    ? partialPayment.online.amount
    : roundMoney(totalAmountToPaid - walletAmount - cashbackAmount);
