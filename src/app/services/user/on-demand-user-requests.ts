import { inject, Service } from '@angular/core';
import type { User } from '#domain/user/user';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { DeliveryService } from '../delivery/delivery.service.ts';
import { CurrentUser } from './current-user.ts';
import { UserProfile } from './user-profile.ts';

/** Handles the requests about a user that no screen sends at present. Loaded with the first one. */
@Service()
export class OnDemandUserRequests {
  private readonly bus = serviceBus('user-service');
  private readonly currentUser = inject(CurrentUser);
  private readonly delivery = inject(DeliveryService);
  private readonly documents = inject(Documents);
  private readonly functions = inject(Functions);
  private readonly profile = inject(UserProfile);

  initializeSubscriptions(): void {
    const { bus, functions } = this;
    bus.on('user:setActiveVacation', vacations => this.setActiveVacation(vacations));
    bus.on('user:getVacationsDetails', () => this.getVacationsDetails());
    bus.on('user:getAddressFromLatLng', (lat, lng) => this.getAddressFromLatLng(lat, lng));
    bus.on('user:setPaymentModeOfOrderByUser', async (mode, orderId) => {
      await functions.call('orders-setPaymentMode', { orderId, mode });
      bus.publish('user:setPaymentModeOfOrderByUserSuccessfully');
    });

    // These two act on the copies in users/{uid}/orders.
    bus.on('user:cancelOrder', async orderId => {
      await functions.call('users-cancelOrder', { orderId });
      bus.publish('user:cancelOrderSuccess');
    });
    bus.on('user:deletePrdouctFromChatAndOrders', async (orderId, messageId, productId) => {
      await functions.call('users-deleteProductFromChatAndOrders', { orderId, messageId, productId });
      bus.publish('user:deleteProductSuccesss');
    });
  }

  private async setActiveVacation(vacations: User['vacations']): Promise<void> {
    await this.documents.update(`users/${this.currentUser.uid}`, { vacations });
    this.bus.publish('user:vacationsSuccess');
  }

  private async getVacationsDetails(): Promise<void> {
    const user = await this.profile.getUserDetails(this.currentUser.uid);
    this.bus.publish('user:publishVacationsDetails', user?.vacations, user?.name);
  }

  private async getAddressFromLatLng(lat: number, lng: number): Promise<void> {
    const response = await this.delivery.getAddressFromLatLng({ lat, lng });
    if (response?.status === 'OK' && response.success !== false)
      this.bus.publish('user:addressValueFromLatLng', response);
    else this.bus.publish('user:errorInGettingAddress');
  }
}
