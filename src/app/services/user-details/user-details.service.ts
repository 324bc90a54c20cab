import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';

/** Reads any user's addresses and orders, for staff. */
@Service()
export class UserDetailsService {
  private readonly bus = serviceBus('user-details-service');
  private readonly documents = inject(Documents);
  private readonly functions = inject(Functions);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('user-details:getUserAddresses', async uid => {
      const addresses = await this.documents.list(`users/${uid}/addresses`);
      bus.publish('user-details:publishUserAddresses', addresses, uid);
    });
    bus.on('user-details:getUserOrders', async uid =>
      bus.publish('user-details:publishUserOrders', await this.functions.call('users-getUserOrders', uid)),
    );
  }
}
