import type { PaymentMode } from '#domain/order/order';
import type { RazorpayMethod } from '#domain/payment/payment-attempt';
import { surchargeOf } from '#domain/payment/surcharge';
import type { PaymentExtraCharge } from '#domain/settings/payment-settings';
import type { LabelKey, LabelOrText } from '#app/platform/labels/label-keys';
import type { OfferedPayments } from '#app/services/payment/payment-options';

/** A row in the list of payment modes. */
export interface PaymentModeRow {
  mode: PaymentMode;
  /** The method on which Razorpay's checkout opens. */
  method?: RazorpayMethod;
  title: LabelOrText;
  icon: string;
  surcharge?: PaymentExtraCharge;
}

/** Used when the balances cover the whole order. It is not part of the list. */
export const walletRow: PaymentModeRow = {
  mode: 'wallet',
  title: 'ORDER_PAYMENT.use_wallet_balance',
  icon: 'wallet-outline',
};

/** Returns the offered modes in display order. */
export function listPaymentModes(
  { info, gateways }: Pick<OfferedPayments, 'gateways'> & Partial<Pick<OfferedPayments, 'info'>>,
  { allowsCash, isPartial }: { allowsCash: boolean; isPartial: boolean },
): PaymentModeRow[] {
  const gateway = (mode: keyof typeof gateways, title: LabelKey, icon: string, method?: RazorpayMethod) =>
    gateways[mode] && { mode, method, title, icon, surcharge: surchargeOf(mode, gateways[mode]) };
  const { upiManual, custom } = (!isPartial && info) || {};
  const rows: (PaymentModeRow | false | undefined)[] = [
    allowsCash && {
      mode: 'cash',
      title: 'SHARED.cash_on_delivery',
      icon: 'cash-outline',
      surcharge: info?.extraCharge,
    },
    gateway('paytm', 'SHARED.paytm', 'phone-portrait-outline'),
    upiManual?.active && { mode: 'upiManual', title: 'SHARED.upi_manual', icon: 'qr-code-outline' },
    custom?.active && { mode: 'custom', title: { text: custom.name }, icon: 'receipt-outline' },
    gateway('razorpay', 'SHARED.credit_debit_cards', 'card-outline', 'card'),
    gateway('razorpay', 'SHARED.wallets', 'wallet-outline', 'wallet'),
    gateway('razorpay', 'SHARED.upi', 'phone-portrait-outline', 'upi'),
    gateway('razorpay', 'SHARED.netbanking', 'business-outline', 'netbanking'),
    gateway('stripe', 'SHARED.credit_debit_cards', 'card-outline'),
    gateway('paypal', 'SHARED.paypal', 'logo-paypal'),
    gateway('cashfree', 'SHARED.cashfree', 'card-outline'),
  ];
  return rows.filter(row => !!row);
}
