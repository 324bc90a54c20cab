import { inject, Service } from '@angular/core';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { RazorpayMethod } from '#domain/payment/payment-attempt';
import { readSettings } from '#domain/settings/read-settings';
import { rescheduleNext } from '#domain/subscription/delivery-schedule';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import type { SubscriptionRequest } from '#domain/subscription/subscription-request';
import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { LabelService } from '#app/platform/labels/label.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '../dialogs/dialogs.ts';
import { GatewayCheckout } from '../payment/gateway-checkout.ts';

const SETTINGS_PATH = 'settings/subscription';

/** The subscription settings, the lists of subscriptions, and the checkout that buys one without the cart. */
@Service()
export class ProductSubscriptionsService {
  private readonly bus = serviceBus('product-subscriptions-service');
  private readonly checkout = inject(GatewayCheckout);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);
  private readonly store = inject(LocalStore);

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
      await this.functions.call('subscriptions-remove', { id });
      bus.publish('product-subscriptions:removeSubSuccess', index);
    });
    bus.on('product-subscriptions:payWithCash', (plan, requestId) =>
      this.report(this.payWithCash(plan, requestId)),
    );
    bus.on('product-subscriptions:payWithRazorpay', (plan, requestId, method) =>
      this.report(this.payWithGateway(plan, requestId, 'razorpay', method)),
    );
    bus.on('product-subscriptions:payWithPaytm', (plan, requestId) =>
      this.report(this.payWithGateway(plan, requestId, 'paytm')),
    );
  }

  getSettings(): Promise<SubscriptionSettings> {
    return readSettings(this.documents, SETTINGS_PATH);
  }

  /** Returns the subscriptions with their next delivery on the day on which it will come. */
  private async list(query: QueryOn<'subscriptions'>): Promise<WithId<ProductSubscription>[]> {
    const [subscriptions, delivery] = await Promise.all([
      this.documents.list('subscriptions', { ...query, ...newestFirst('createdAt') }),
      readSettings(this.documents, 'features/delivery'),
    ]);
    return subscriptions.map(subscription => rescheduleNext(subscription, delivery));
  }

  private async payWithCash(plan: SubscriptionRequest, requestId: string): Promise<true> {
    await this.dialogs.presentLoading();
    await this.functions
      .call('subscriptions-payWithCash', { plan, requestId })
      .finally(() => this.dialogs.dismissLoading());
    return true;
  }

  private async payWithGateway(
    plan: SubscriptionRequest,
    requestId: string,
    gateway: 'razorpay' | 'paytm',
    method?: RazorpayMethod,
  ): Promise<boolean | undefined> {
    const purpose = { type: 'subscription', requestId, plan } as const;
    const amount = plan.amountPayable;
    const outcome = await this.checkout.pay(() => ({ gateway, method, purpose, amount }));
    if (outcome === 'pending')
      await this.dialogs.presentResult(this.labels.labels.PAYMENT.not_confirmed_yet, 'info');
    const hasLeft = outcome === 'abandoned' && gateway === 'razorpay';
    return outcome === 'pending' || hasLeft ? undefined : outcome === 'paid';
  }

  private async report(payment: Promise<boolean | undefined>): Promise<boolean | undefined> {
    const isCreated = await payment.catch((error: unknown) => {
      this.bus.publish('product-subscriptions:subscriptionFailed');
      throw error;
    });
    if (isCreated) this.bus.publish('product-subscriptions:subscriptionCreatedSuccess');
    else if (isCreated === false) this.bus.publish('product-subscriptions:subscriptionFailed');
    return isCreated;
  }
}
