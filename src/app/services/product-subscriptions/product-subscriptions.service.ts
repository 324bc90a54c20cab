import { inject, Service, signal } from '@angular/core';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { RazorpayMethod } from '#domain/payment/payment-attempt';
import { readSettings } from '#domain/settings/read-settings';
import type { SubscriptionRequest } from '#domain/subscription/subscription-request';
import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '../dialogs/dialogs.ts';
import { findRejection, isRejectedAs } from '../order/find-rejection.ts';
import { GatewayCheckout } from '../payment/gateway-checkout.ts';

const SETTINGS_PATH = 'settings/subscription';

/** The subscription settings, the lists of subscriptions, and the checkout that buys one without the cart. */
@Service()
export class ProductSubscriptionsService {
  private readonly bus = serviceBus('product-subscriptions-service');
  private readonly checkout = inject(GatewayCheckout);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);
  private readonly store = inject(LocalStore);

  readonly isPaying = signal(false);

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('product-subscriptions:getSettings', async () =>
      bus.publish('product-subscriptions:publishSettings', await this.getSettings()),
    );
    bus.on('product-subscriptions:saveSettings', async changes => {
      await documents.merge(SETTINGS_PATH, changes);
      bus.publish('product-subscriptions:saveSettingsSuccess');
    });
    bus.on('product-subscriptions:getSubscriptionsOfUser', async () => {
      const uid = await this.store.get('uid');
      if (!uid) return;
      const subscriptions = await this.list({ where: [['userId', '==', uid]] });
      bus.publish('product-subscriptions:publishSubscriptionsOfUser', subscriptions);
    });
    bus.on('product-subscriptions:getSubscriptions', async limit =>
      bus.publish('product-subscriptions:publishSubscriptions', await this.list(limit ? { limit } : {})),
    );
    bus.on('product-subscriptions:toggleActive', async (id, active, index) => {
      await documents.update(`subscriptions/${id}`, { active });
      bus.publish('product-subscriptions:toggleActiveSuccess', index);
    });
    bus.on('product-subscriptions:removeSub', async (id, index) => {
      await documents.delete(`subscriptions/${id}`);
      bus.publish('product-subscriptions:removeSubSuccess', index);
    });
    bus.on('product-subscriptions:payWithCash', (plan, requestId) =>
      this.run('payWithCash', () => this.payWithCash(plan, requestId)),
    );
    bus.on('product-subscriptions:payWithRazorpay', (plan, requestId, method) =>
      this.run('payWithRazorpay', () => this.payWithGateway(plan, requestId, 'razorpay', method)),
    );
    bus.on('product-subscriptions:payWithPaytm', (plan, requestId) =>
      this.run('payWithPaytm', () => this.payWithGateway(plan, requestId, 'paytm')),
    );
  }

  getSettings(): Promise<SubscriptionSettings> {
    return readSettings(this.documents, SETTINGS_PATH);
  }

  private list(query: QueryOn<'subscriptions'>) {
    return this.documents.list('subscriptions', {
      ...query,
      ...newestFirst('createdAt'),
    });
  }

  private async payWithCash(plan: SubscriptionRequest, requestId: string): Promise<void> {
    await this.dialogs.presentLoading(0);
    await this.functions
      .call('subscriptions-payWithCash', { plan, requestId })
      .finally(() => this.dialogs.dismissLoading());
    this.bus.publish('product-subscriptions:subscriptionCreatedSuccess');
  }

  private async payWithGateway(
    plan: SubscriptionRequest,
    requestId: string,
    gateway: 'razorpay' | 'paytm',
    method?: RazorpayMethod,
  ): Promise<void> {
    const purpose = { type: 'subscription', requestId, plan } as const;
    const outcome = await this.checkout.pay({ gateway, method, purpose, amount: plan.amountPayable });
    if (outcome === 'paid') this.bus.publish('product-subscriptions:subscriptionCreatedSuccess');
    else if (outcome === 'pending')
      await this.dialogs.presentResult(this.labels.labels.PAYMENT.not_confirmed_yet, 'info');
    else if (outcome === 'failed' || gateway === 'paytm')
      this.bus.publish('product-subscriptions:subscriptionFailed');
  }

  /** Runs one payment at a time and reports its failure. */
  private async run(name: string, payment: () => Promise<void>): Promise<void> {
    if (this.isPaying()) return;
    this.isPaying.set(true);
    try {
      await payment();
    } catch (error) {
      this.errors.log(error, `product-subscriptions-service:${name}`);
      const rejection = isRejectedAs('mode-not-offered', error) ? 'mode-not-offered' : findRejection(error);
      this.bus.publish('product-subscriptions:subscriptionFailed', rejection);
    } finally {
      this.isPaying.set(false);
    }
  }
}
