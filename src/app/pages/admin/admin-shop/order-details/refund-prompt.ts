import { inject, Service } from '@angular/core';
import type { LineCounts } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { refundableAmount, type PaymentAnswer, type RefundOutcome } from '#domain/order/order-balance';
import { calcReturnPrice, newlyReturnedLines, returnPriceLimits } from '#domain/order/returned-items';
import { roundMoney, smallestAmount } from '#domain/pricing/round-money';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import type { DialogOptions } from '#app/services/dialogs/dialog-options';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** More than any order costs. */
const MAX_PAYMENT = 1e9;

interface AmountQuestion extends Pick<DialogOptions, 'header' | 'message' | 'tone'> {
  value: number | undefined;
  min: number;
  max: number;
}

/** Asks staff which money has arrived, and what goes back to the customer when an order is returned or called off. */
@Service()
export class RefundPrompt {
  private readonly money = inject(MoneyFormat);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);

  /**
   * Asks what the customer gets back for returned items, and whether it goes to the wallet. Offers their price, or if nothing else
   * has come back, that of all returned items again. Returns undefined if the user backs out.
   */
  async ask(order: Order, returned: LineCounts): Promise<{ amount: number; toWallet: boolean } | undefined> {
    const isPaid = refundableAmount(order) > 0;
    const toWallet = isPaid && (await this.askForWallet());
    if (toWallet === undefined) return undefined;
    const { min, max } = returnPriceLimits(order);
    const earlier = newlyReturnedLines(order, returned).length ? (order.returnedPrice ?? 0) : 0;
    const amount = await this.askAmount({
      value: roundMoney(calcReturnPrice(order, returned) - earlier),
      min: Math.max(0, roundMoney(min - earlier)),
      max: roundMoney(max - earlier),
      message: isPaid ? undefined : this.labels.get('ORDER_DETAILS.return_without_payment'),
    });
    return amount === undefined ? undefined : { amount: roundMoney(earlier + amount), toWallet };
  }

  /** Returns whether the customer has paid cash that is not recorded yet, or undefined if the user backs out. */
  askWhetherPaid(cash: number): Promise<boolean | undefined> {
    const amount = this.money.format(cash)!;
    return this.askYesOrNo({ message: this.labels.get('ORDER_DETAILS.has_paid_cash', { amount }) });
  }

  /** Returns whether returned goods go back to the stock, or undefined if the user backs out. */
  askWhetherSellable(): Promise<boolean | undefined> {
    return this.askYesOrNo({ message: this.labels.get('ORDER_DETAILS.can_be_sold_again') });
  }

  /** Returns whether the refund goes to the wallet, or undefined if the user backs out. */
  askForWallet(amount?: number): Promise<boolean | undefined> {
    const header = amount === undefined ? undefined : this.money.format(amount)!;
    return this.askYesOrNo({ header, message: this.labels.labels.ORDER_DETAILS.refund_amount_header });
  }

  /** Returns whether a payment outside the app has arrived, or undefined if the user does not say. One under way `canWait`. */
  askWhetherArrived(payment: number, canWait = false): Promise<boolean | undefined> {
    const amount = this.money.format(payment)!;
    const message = this.labels.get('ORDER_DETAILS.has_payment_arrived', { amount });
    return this.askYesOrNo({ message }, canWait);
  }

  /** Returns the user's answer about a payment that the customer reports, or undefined while it can still arrive. */
  async askAboutClaim({
    refused,
    paidTwice,
  }: Record<PaymentAnswer, number>): Promise<PaymentAnswer | undefined> {
    const hasArrived = await this.askWhetherArrived(refused, true);
    if (!hasArrived) return hasArrived === false ? 'refused' : undefined;
    if (!paidTwice) return 'accepted';
    const isSecond = await this.askYesOrNo({ message: this.labels.get('ORDER_DETAILS.has_paid_twice') });
    return isSecond === undefined ? undefined : isSecond ? 'paidTwice' : 'paidOnce';
  }

  /** Returns whether the user confirms how the shop settles what it owes by hand. */
  async confirmOutcome(outcome: RefundOutcome, owed: number): Promise<boolean> {
    if (outcome === 'toWallet') return (await this.askForWallet(owed)) === true;
    const amount = this.money.format(owed)!;
    return (
      (await this.askYesOrNo({
        message: this.labels.get('ORDER_DETAILS.has_been_paid_back', { amount }),
      })) === true
    );
  }

  /** "No" is not the cancel button: closing the dialog with Escape or the backdrop must not change the order. */
  private async askYesOrNo(
    question: Pick<DialogOptions, 'header' | 'message'>,
    canWait = false,
  ): Promise<boolean | undefined> {
    const { ORDER_DETAILS, SHARED } = this.labels.labels;
    const { role } = await this.dialogs.presentDialog({
      ...question,
      buttons: [
        ...(canWait ? [{ text: ORDER_DETAILS.not_yet, role: 'cancel', cssClass: 'secondary' }] : []),
        { text: SHARED.no, role: 'decline', cssClass: 'secondary' },
        { text: SHARED.yes, role: 'confirm' },
      ],
    });
    return role === 'confirm' ? true : role === 'decline' ? false : undefined;
  }

  /** Returns how much has arrived, or undefined if the user backs out. */
  askReceived(due: number): Promise<number | undefined> {
    const header = this.labels.get('ORDER_DETAILS.record_payment');
    return this.askAmount({ header, value: due || undefined, min: smallestAmount(), max: MAX_PAYMENT });
  }

  private async askAmount(question: AmountQuestion): Promise<number | undefined> {
    const { ORDER_DETAILS, SHARED } = this.labels.labels;
    const { header = ORDER_DETAILS.enter_refund_amount, value, min, max, message, tone } = question;
    const { role, data } = await this.dialogs.presentDialog({
      header,
      message,
      tone,
      inputs: [{ name: 'amount', type: 'number', value, min, max, attributes: { 'aria-label': header } }],
      buttons: [
        { text: SHARED.cancel, role: 'cancel' },
        { text: SHARED.add, role: 'confirm' },
      ],
    });
    if (role !== 'confirm') return undefined;
    const { amount: typed } = (data as { values: { amount: string } }).values;
    const askAgain = (message: string) => this.askAmount({ ...question, message, tone: 'warning' });
    // The field is also empty if its text is no number. Only a typed 0 refunds nothing.
    if (typed === '') return askAgain(this.labels.get('WALLET_SETTINGS.please_enter_valid_amount'));
    const amount = roundMoney(Number(typed)) || 0;
    if (amount >= min && amount <= max) return amount;
    return askAgain(this.labels.get(amount < min ? 'ADMIN_KIT.min' : 'ADMIN_KIT.max', { min, max }));
  }
}
