import { inject, Service } from '@angular/core';
import type { Order } from '#domain/order/order';
import { refundableAmount } from '#domain/order/order-balance';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** Asks what goes back to the customer's wallet when an order is returned or called off. */
@Service()
export class RefundPrompt {
  private readonly money = inject(MoneyFormat);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);

  /** Returns a whole amount, 0 for a return without a refund, or undefined if the user backs out. */
  async ask(order: Order): Promise<number | undefined> {
    const toWallet = await this.askForWallet();
    if (toWallet === undefined) return undefined;
    return toWallet ? this.askAmount(Math.floor(refundableAmount(order))) : 0;
  }

  /** Returns whether the refund goes to the wallet, or undefined if the user backs out. */
  async askForWallet(amount?: number): Promise<boolean | undefined> {
    const { ORDER_DETAILS, SHARED } = this.labels.labels;
    // "No" is not the cancel button: closing the dialog with Escape or the backdrop must not change the order.
    const { role } = await this.dialogs.presentDialog({
      header: amount === undefined ? undefined : this.money.format(amount)!,
      message: ORDER_DETAILS.refund_amount_header,
      buttons: [
        { text: SHARED.no, role: 'decline', cssClass: 'secondary' },
        { text: SHARED.yes, role: 'confirm' },
      ],
    });
    return role === 'confirm' ? true : role === 'decline' ? false : undefined;
  }

  private async askAmount(max: number, message?: string): Promise<number | undefined> {
    const { ORDER_DETAILS, SHARED } = this.labels.labels;
    const header = ORDER_DETAILS.enter_refund_amount;
    const { role, data } = await this.dialogs.presentDialog({
      header,
      message,
      tone: message ? 'warning' : 'question',
      inputs: [
        { name: 'amount', type: 'number', value: max, min: 0, max, attributes: { 'aria-label': header } },
      ],
      buttons: [
        { text: SHARED.cancel, role: 'cancel' },
        { text: SHARED.add, role: 'confirm' },
      ],
    });
    if (role !== 'confirm') return undefined;
    const amount = Math.trunc(Number((data as { values: { amount: string } }).values.amount)) || 0;
    if (amount >= 0 && amount <= max) return amount;
    const limit = this.labels.get(amount < 0 ? 'ADMIN_KIT.min' : 'ADMIN_KIT.max', {
      min: 0,
      max,
    });
    return this.askAmount(max, limit);
  }
}
