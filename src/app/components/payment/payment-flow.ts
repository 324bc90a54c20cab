import { inject, Injectable } from '@angular/core';
import type { OrderLine } from '#domain/order/order-line';
import { linesToRevalidate } from '#domain/payment/lines-to-revalidate';
import { amountDue } from '#domain/payment/payment-terms';
import { isPaidByProof } from '#domain/payment/surcharge';
import { serviceBus } from '#app/bus/service-bus';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { CartRefresh } from '#app/services/cart/cart-refresh';
import { Dialogs } from '#app/services/dialogs/dialogs';
import type { OrderToPay } from '#app/services/order/order-payment.topics';
import { OrderPayments } from '#app/services/order/order-payments';
import { walletRow, type PaymentModeRow } from './payment-modes.ts';
import { PaymentState } from './payment.state.ts';

/** The steps in which the two payment pages differ. */
interface PaymentSteps {
  /** Tells the customer that prices or stock have changed. Gets the lines as they are now. */
  onOrderChanged(lines: readonly OrderLine[]): Promise<void>;
  /** Completes the order before it is handed over. Returns undefined to stop. */
  complete?(order: OrderToPay): OrderToPay | undefined;
}

/** What happens after a tap on a payment mode: confirmation, a check against the catalog, and the hand-over. */
@Injectable()
export class PaymentFlow {
  private readonly bus = serviceBus('payment-page');
  private readonly cart = inject(CartRefresh);
  private readonly connectivity = inject(Connectivity);
  private readonly money = inject(MoneyFormat);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly payments = inject(OrderPayments);
  private readonly state = inject(PaymentState);
  private isRunning = false;

  async pay(row: PaymentModeRow, steps: PaymentSteps): Promise<void> {
    const chosen = this.state.withTerms(row.surcharge);
    if (!chosen || this.isRunning || this.payments.isPaying) return;
    this.isRunning = true;
    this.state.isSubmitted = false;
    try {
      if (!(await this.confirm(row, chosen))) return;
      if (this.connectivity.isOffline())
        return await this.dialogs.presentAlert(this.labels.labels.SHARED.offline, undefined, 'warning');
      await this.dialogs.presentLoading();
      const refreshed = this.state.refreshOptions();
      if (!(await this.checkOrderUpdation(chosen, steps)) || !(await this.checkTerms(row, chosen, refreshed)))
        return;
      const order = steps.complete ? steps.complete(chosen) : chosen;
      if (!order) return await this.dialogs.dismissLoading();
      this.state.surcharge.set(row.surcharge);
      this.state.isSubmitted = true;
      await this.handOver(row, order);
    } finally {
      this.isRunning = false;
    }
  }

  /** The title names the amount, because the mode's surcharge is not on the page yet. An order that costs nothing has no mode. */
  private async confirm({ title, mode }: PaymentModeRow, order: OrderToPay): Promise<boolean> {
    const amount = mode === 'wallet' ? order.walletAmount + order.cashbackAmount : amountDue(order, order);
    if (!amount) return true;
    const header = `${this.labels.get(title)} · ${this.money.format(amount)!}`;
    return this.dialogs.presentAlertConfirm(this.labels.labels.SHARED.payment_mode_alert_msg, { header });
  }

  /** Returns whether the order's lines are still available at the same prices. */
  private async checkOrderUpdation(order: OrderToPay, steps: PaymentSteps): Promise<boolean> {
    const products = linesToRevalidate(order);
    if (!products.length) return true;
    const compared = await this.cart.compareCartWithUpdatedCart(products, 'order-summary');
    const isUnchanged =
      compared?.cartUpdated === false && (await this.cart.inventoryManagement(products, order.id));
    if (!compared || isUnchanged === undefined) await this.dialogs.presentFailure();
    else if (!isUnchanged) await steps.onOrderChanged(compared.cartList);
    return isUnchanged === true;
  }

  /** The shop may have withdrawn the mode, or changed its surcharge or cashback limit, since the page was opened. */
  private async checkTerms(row: PaymentModeRow, order: OrderToPay, refreshed: Promise<boolean>) {
    if (!(await refreshed)) {
      await this.dialogs.presentFailure();
      return false;
    }
    const offered = [...this.state.modes(), walletRow].find(
      ({ mode, method }) => mode === row.mode && method === row.method,
    );
    const current = offered && this.state.withTerms(offered.surcharge);
    const isUnchanged =
      current?.totalAmountToPaid === order.totalAmountToPaid &&
      current.cashbackAmount === order.cashbackAmount &&
      amountDue(current, current) === amountDue(order, order);
    if (!isUnchanged)
      await this.dialogs.presentAlert(this.labels.labels.PAYMENT.modes_changed, undefined, 'warning');
    return isUnchanged;
  }

  /** Keeps the loading indicator until the result is there, except in modes that continue on another screen. */
  private async handOver({ mode, method = 'card' }: PaymentModeRow, order: OrderToPay): Promise<void> {
    if (mode === 'stripe' || mode === 'paypal' || (isPaidByProof(mode) && order.id))
      await this.dialogs.dismissLoading();
    const { info, gateways } = this.state.offered()!;
    const { upiManual, custom: customOption } = info;
    const prefix = order.id ? '' : 'ac_';
    switch (mode) {
      case 'cash':
        return this.bus.publish(`order:${prefix}payWithCash`, order);
      case 'wallet':
        return this.bus.publish(`order:${prefix}completePaymentWithWallet`, order);
      case 'paytm':
        return this.bus.publish(`order:${prefix}payWithPaytm`, order);
      case 'razorpay':
        return this.bus.publish(`order:${prefix}payWithRazorPay`, order, gateways.razorpay!.id!, method);
      case 'upiManual':
        if (order.id)
          await this.navigation.navigateForward('upi-manual-payment', {
            state: { order, upiManual: upiManual! },
          });
        else this.bus.publish('order:ac_payWithUPIManual', order, upiManual!);
        return;
      case 'custom':
        if (order.id)
          await this.navigation.navigateForward('custom-payment-option', {
            state: { order, customOption: customOption! },
          });
        else this.bus.publish('order:ac_payWithCustomOption', order, customOption!);
        return;
      case 'paypal': {
        const options = { cssClass: 'auto-height', componentProps: { amount: amountDue(order, order) } };
        if (await this.modalPages.open('paypal', options)) await this.payments.payWithGateway(order, mode);
        return;
      }
      default:
        return this.payments.payWithGateway(order, mode);
    }
  }
}
