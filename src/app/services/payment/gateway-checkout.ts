import { inject, Service, signal } from '@angular/core';
import { endpoints } from '#domain/cloud/protocol';
import { gatewayFacts, type CardConfirmation } from '#domain/payment/gateways';
import type { AttemptStatus, PaymentRequest, StartedPayment } from '#domain/payment/payment-attempt';
import { BACKEND_URL } from '#app/platform/cloud/backend-url';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { CheckoutBrowser } from '#app/platform/device/checkout-browser';
import { NativeApp } from '#app/platform/device/native-app';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { presentOverlay } from '#app/platform/navigation/present-overlay';
import { Dialogs } from '../dialogs/dialogs.ts';

/**
 * - abandoned: the customer left the checkout without paying
 * - pending: the bank has not decided, or the server cannot be reached. The server settles the payment later
 */
export type PaymentOutcome = 'paid' | 'failed' | 'abandoned' | 'pending';

export interface CheckoutRequest extends PaymentRequest {
  /** The order is being placed with this payment. */
  isNewOrder?: boolean;
}

const OUTCOMES: Record<AttemptStatus, PaymentOutcome> = {
  started: 'pending',
  paid: 'paid',
  abandoned: 'abandoned',
  failed: 'failed',
  refunding: 'failed',
  refunded: 'failed',
};

/** Takes a customer through a gateway payment. The app never reports a result: it watches the server's attempt. */
@Service()
export class GatewayCheckout {
  private readonly app = inject(NativeApp);
  private readonly backendUrl = inject(BACKEND_URL);
  private readonly browser = inject(CheckoutBrowser);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly modalPages = inject(ModalPages);

  /**
   * Opens the gateway's page and waits for the outcome. Throws if the payment cannot start. Not for Stripe. `prepare` runs
   * once the waiting page has been downloaded, which fails if the server has replaced its build.
   */
  async pay(prepare: () => CheckoutRequest | Promise<CheckoutRequest>): Promise<PaymentOutcome> {
    const [request, { attemptId, isPaid }] = await this.withLoading(async () => {
      await this.modalPages.load('payment-waiting');
      const prepared = await prepare();
      return [prepared, await this.start(prepared)] as const;
    });
    if (isPaid) return 'paid';

    const url = this.backendUrl + endpoints.pay + attemptId;
    const openPage = () => this.browser.open(url, () => void this.check(request, attemptId, true));
    // A browser blocks the tab if the tap was too long ago, so the sheet has a button for it.
    await this.errors.guard('gateway-checkout:openPage', openPage);
    const hasEnded = signal(false);
    try {
      const sheet = await presentOverlay(
        this.modalPages.create('payment-waiting', {
          cssClass: 'auto-height',
          backdropDismiss: false,
          componentProps: { request, hasEnded, openPage },
        }),
      );
      return await this.follow(request, attemptId, sheet, () => hasEnded.set(true));
    } finally {
      await this.browser.close();
    }
  }

  /**
   * Opens the card form. `prepare` runs once the card is valid, so nothing is stored before. Returns undefined if the
   * form is closed earlier, and throws if the payment cannot start.
   */
  async payByCard(
    amount: number,
    prepare: () => Promise<CheckoutRequest>,
  ): Promise<PaymentOutcome | undefined> {
    let outcome: Promise<PaymentOutcome> | undefined;
    const startPayment = (confirmCard: (confirmation: CardConfirmation) => void) => {
      outcome ??= this.confirmCardPayment(prepare, confirmCard, modal);
      // The error is thrown below, once the modal has closed.
      outcome.catch(() => modal.dismiss());
    };
    const openBankPage = (url: string) =>
      void this.errors.guard('gateway-checkout:openBankPage', () =>
        this.browser.open(url, () => void modal.dismiss()),
      );
    const modal = await this.modalPages.create('stripe', {
      backdropDismiss: false,
      componentProps: { amount, startPayment, openBankPage },
    });
    await presentOverlay(modal);
    await modal.onDidDismiss();
    await this.browser.close();
    return outcome;
  }

  private async confirmCardPayment(
    prepare: () => Promise<CheckoutRequest>,
    confirmCard: (confirmation: CardConfirmation) => void,
    modal: HTMLIonModalElement,
  ): Promise<PaymentOutcome> {
    const closed = modal.onDidDismiss();
    const [request, { attemptId, txnRes }] = await this.withLoading(async () => {
      const prepared = await prepare();
      return [prepared, await this.start(prepared)] as const;
    });
    if (txnRes) {
      const { clientSecret, returnUrl } = txnRes;
      // On a phone, the bank's page opens in the browser, because each frame of the app can call the phone's plugins.
      confirmCard(this.app.isInstalled ? { clientSecret, returnUrl } : { clientSecret });
    }
    return this.follow(request, attemptId, { dismiss: () => modal.dismiss(), onDidDismiss: () => closed });
  }

  /** Keeps the overlay open until the attempt is decided. If it is closed earlier, the checkout counts as ended. */
  private async follow(
    request: CheckoutRequest,
    attemptId: string,
    overlay: Pick<HTMLIonModalElement, 'dismiss'> & { onDidDismiss(): Promise<unknown> },
    onEnded?: () => void,
  ): Promise<PaymentOutcome> {
    const path = `paymentAttempts/${attemptId}` as const;
    let outcome = 'pending' as PaymentOutcome;
    const subscription = this.documents.watchOne(path, attempt => {
      outcome = OUTCOMES[attempt?.status ?? 'started'];
      if (outcome !== 'pending') void overlay.dismiss();
      else if (attempt?.hasEnded) onEnded?.();
    });
    const onResume = () => void (document.hidden || this.check(request, attemptId, false));
    document.addEventListener('visibilitychange', onResume);
    await overlay.onDidDismiss();
    document.removeEventListener('visibilitychange', onResume);
    subscription.stop();
    if (outcome !== 'pending') return outcome;

    return this.withLoading(async () => {
      await this.check(request, attemptId, true);
      const attempt = await this.errors.guard('gateway-checkout:readAttempt', () =>
        this.documents.read(path),
      );
      return OUTCOMES[attempt?.status ?? 'started'];
    });
  }

  private start({ gateway, purpose, amount, method }: CheckoutRequest): Promise<StartedPayment> {
    return this.functions.call(gatewayFacts[gateway].startFunction, { gateway, purpose, amount, method });
  }

  /** Has the server ask the gateway. A failure is only logged, because the server also checks by itself. */
  private async check(request: CheckoutRequest, attemptId: string, ended: boolean): Promise<void> {
    await this.errors.guard('gateway-checkout:check', () =>
      request.gateway === 'cashfree'
        ? this.functions.call('payments-getOrderDetailsCashfree', { cashfreeOrderId: attemptId, ended })
        : this.functions.call(checkFunction(request), { attemptId, ended }),
    );
  }

  private async withLoading<Result>(task: () => Promise<Result>): Promise<Result> {
    await this.dialogs.presentLoading();
    try {
      return await task();
    } finally {
      await this.dialogs.dismissLoading();
    }
  }
}

function checkFunction({ purpose, isNewOrder }: CheckoutRequest) {
  if (purpose.type === 'topUp') return 'wallet-addMoneyToWalletByUser';
  return isNewOrder ? 'payments-ac_saveOrderPaymentDetails' : 'payments-saveOrderPaymentDetails';
}
