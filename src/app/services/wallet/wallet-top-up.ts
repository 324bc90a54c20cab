import { inject, Service } from '@angular/core';
import type { PaymentRequest } from '#domain/payment/payment-attempt';
import { readSettings } from '#domain/settings/read-settings';
import { Documents } from '#app/platform/cloud/documents';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { ErrorLog } from '#app/platform/log/error-log';
import { Dialogs } from '../dialogs/dialogs.ts';
import { isRejectedAs } from '../order/find-rejection.ts';
import { GatewayCheckout } from '../payment/gateway-checkout.ts';

export type TopUp = Omit<PaymentRequest, 'purpose'>;

/** Takes a customer through the payment of a top-up and shows its result. */
@Service()
export class WalletTopUp {
  private readonly checkout = inject(GatewayCheckout);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly money = inject(MoneyFormat);

  /** Returns whether the money was paid or may still arrive. */
  async addMoney(topUp: TopUp): Promise<boolean> {
    const { PAYMENT, SHARED, WALLET_SERVICE } = this.labels.labels;
    const outcome = await this.checkout
      .pay(() => ({ ...topUp, purpose: { type: 'topUp' } }))
      .catch((error: unknown) => this.handleStartFailure(error));

    if (outcome === 'paid') {
      const amount = this.money.format(topUp.amount);
      const message = this.labels.get('WALLET_SERVICE.successfully_added_to_your_wallet', { amount });
      void this.dialogs.presentDialog({
        message,
        tone: 'success',
        backdropDismiss: false,
        buttons: [SHARED.ok],
      });
    } else if (outcome === 'pending') {
      void this.dialogs.presentAlert(PAYMENT.not_confirmed_yet);
    } else if (outcome === 'failed') {
      const { payment_failed_msg: message, try_again } = WALLET_SERVICE;
      void this.dialogs.presentDialog({ message, tone: 'failure', buttons: [try_again] });
    }
    return outcome === 'paid' || outcome === 'pending';
  }

  limitMessage(limit: number): string {
    const amount = this.money.format(limit);
    return this.labels.get('USER_WALLET.max_limit_for_adding_money_in_wallet', { amount });
  }

  /** Explains why the checkout did not open. Nothing has been charged then. */
  private async handleStartFailure(error: unknown): Promise<'abandoned'> {
    if (isRejectedAs('wallet-limit', error)) {
      // The page checks the limit too, so the shop has just lowered it.
      const { maxUserWalletAmnt } = await readSettings(this.documents, 'settings/wallet');
      await this.dialogs.presentAlert(this.limitMessage(maxUserWalletAmnt));
    } else if (isRejectedAs('mode-not-offered', error)) {
      await this.dialogs.presentAlert(this.labels.labels.PAYMENT.mode_not_offered);
    } else {
      this.errors.log(error, 'wallet-service:addMoney');
      await this.dialogs.presentFailure();
    }
    return 'abandoned';
  }
}
