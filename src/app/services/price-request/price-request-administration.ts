import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import { newestFirst } from '#domain/cloud/query';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { writes } from '#app/platform/cloud/writes';
import { LabelService } from '#app/platform/labels/label.service';

/** Lists, accepts and rejects the customers' requests to see prices. */
@Service()
export class PriceRequestAdministration {
  private readonly bus = serviceBus('price-request-service');
  private readonly documents = inject(Documents);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);
  private subscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('price-req:getAllPriceRequests', limit => this.getAllPriceRequests(limit));
    bus.on('price-req:rejectPriceRequest', id => this.rejectPriceRequest(id));
    bus.on('price-req:acceptPriceRequest', id => this.acceptPriceRequest(id));
    for (const topic of ['price-req:removePriceRequestsSubs', 'auth:signedOut'] as const)
      bus.on(topic, () => this.subscription?.stop());
  }

  private getAllPriceRequests(limit: number | undefined): Promise<void> {
    this.subscription?.stop();
    const query = { ...newestFirst('createdOn'), ...(limit && { limit }) };
    const list = this.documents.watchWithFirstResult('priceRequests', query, requests =>
      this.bus.publish('price-req:publishAllPriceRequests', requests),
    );
    this.subscription = list;
    return list.firstResult;
  }

  private async rejectPriceRequest(id: string): Promise<void> {
    await this.documents.batch([
      writes.update(`priceRequests/${id}`, { active: false }),
      writes.update(`users/${id}`, { showPrices: false }),
    ]);
    this.bus.publish('price-req:rejectPriceRequestSuccess');
  }

  private async acceptPriceRequest(id: string): Promise<void> {
    const { status } = await this.functions.call('products-acceptPriceRequest', id);
    const { prices_active_for_user, some_problem_in_activating_prices } =
      this.labels.labels.PRICE_REQUEST_SERVICE;
    const isDone = status === 'accepted';
    const message = isDone ? prices_active_for_user : some_problem_in_activating_prices;
    this.bus.publish('price-req:acceptPriceRequestSuccess', message, isDone);
    if (!isDone) throw new ApiError('conflict');
  }
}
