import { z } from 'zod';
import { gatewayFacts } from '#domain/payment/gateways';
import { fromMinorUnits } from '#domain/payment/minor-units';
import type { TopUpPurpose } from '#domain/payment/payment-attempt';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import { readBalance } from '#domain/wallet/read-balance';
import { translateFor } from '#backend/services/translate';
import { creditWallet } from '../wallet/credit.ts';
import type { PurposeHandler } from './attempts/purpose-handler.ts';
import { rejectPayment } from './reject-payment.ts';

export const topUpRequestSchema = z.object({ type: z.literal('topUp') });

/** Adds money to the wallet. The limit applies only at the start: money that was taken is always credited. */
export const topUpPurpose: PurposeHandler<TopUpPurpose, TopUpPurpose> = {
  async prepare(purpose, { userId, gateway, shownAmount }, tx) {
    const { active, maxUserWalletAmnt } = await readSettings(tx, 'settings/wallet');
    if (!active || (gateway !== 'razorpay' && gateway !== 'paytm')) rejectPayment('mode-not-offered');
    const amount = roundMoney(shownAmount);
    const user = await tx.read(`users/${userId}`);
    if (roundMoney(readBalance(user?.wallet?.balance) + amount) > maxUserWalletAmnt)
      rejectPayment('wallet-limit');
    return { amount, purpose };
  },

  async settle({ id, userId, gateway }, { amount, currency }, tx) {
    const message = `${await translateFor(userId, 'PAYMENT', 'wallet_top_up', tx)}: ${gatewayFacts[gateway].title}`;
    await creditWallet(userId, { id, to: 'balance', amount: fromMinorUnits(amount, currency), message }, tx);
  },
};
