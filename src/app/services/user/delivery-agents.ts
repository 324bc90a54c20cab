import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';

/** The live list of delivery agents that admins can assign. */
@Service()
export class DeliveryAgents {
  private readonly bus = serviceBus('user-service');
  private readonly documents = inject(Documents);
  private subscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    this.bus.on('user:getAllDeliveryAgents', () => this.getAllDeliveryAgents());
    this.bus.on('auth:signedOut', () => this.subscription?.stop());
  }

  private getAllDeliveryAgents(): Promise<void> {
    this.subscription?.stop(); // otherwise every later change would be published twice
    const list = this.documents.watchWithFirstResult(
      'users',
      { where: [['role', '==', 'deliveryAgent']] },
      agents => {
        if (agents.length) this.bus.publish('user:publishAllDeliveryAgents', agents);
        else this.bus.publish('user:noDeliveryAgents');
      },
    );
    this.subscription = list;
    return list.firstResult;
  }
}
