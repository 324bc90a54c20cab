import { computed, inject, Service } from '@angular/core';
import type { ErrorCode } from '#domain/cloud/protocol';
import type { WithId } from '#domain/cloud/values';
import { isAssignedTo } from '#domain/delivery/delivery-status';
import type { Order } from '#domain/order/order';
import type { LatLng } from '#domain/places/geocoding';
import { Bus, type Outcome, type Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { ConfigService } from '#app/platform/config/config.service';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { findRejection, isRejectedAs } from '#app/services/order/find-rejection';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { CurrentUser } from '#app/services/user/current-user';

/** Whether a request failed because the order was closed or given to another agent after the screen had shown it. */
export const isOrderConflict = (code?: ErrorCode): boolean =>
  code === 'conflict' || code === 'not-found' || code === 'denied' || code === 'invalid';

/** What an agent does with an order, from a card or from its page. Each action reports its own failure. */
@Service()
export class DeliveryActions {
  private readonly bus = inject(Bus);
  private readonly config = inject(ConfigService);
  private readonly connections = inject(ShopConnections);
  private readonly currentUser = inject(CurrentUser);
  private readonly delivery = inject(DeliveryService);
  private readonly dialogs = inject(Dialogs);
  private readonly navigation = inject(NavController);
  private readonly labels = inject(LabelService);
  private isBusy = false;

  /**
   * Whether agents start a delivery and are guided to its address. Otherwise they only mark orders as dispatched and
   * delivered. Undefined until it is known.
   */
  readonly hasNavigation = computed(
    () => this.config.environment.deliveryFeature && this.connections.hasGeocoder(),
  );

  constructor() {
    void this.connections.load();
  }

  /** Agents can look up any order, but act only on their own. */
  isOwn(order: Order): boolean {
    return isAssignedTo(order, this.currentUser.uid);
  }

  viewOrder(orderId: Order['orderId']): void {
    void this.navigation.navigateForward('delivery-order-details', { state: { orderId } });
  }

  /** Starts the delivery unless it is in progress, and opens the navigation. */
  async navigate(order: Order): Promise<void> {
    const { orderId, deliveryStatus } = order;
    const deliveryLatLng =
      (deliveryStatus === 'inProgress' && order.deliveryLatLng) || (await this.start(order));
    if (deliveryLatLng)
      void this.navigation.navigateForward('delivery-navigation', {
        state: { deliveryLatLng, orderId, order },
      });
  }

  async reject({ id }: WithId<Order>): Promise<boolean> {
    await this.dialogs.presentLoading();
    const isRejected = await this.delivery.rejectOrderByDeliveryAgent(id);
    await (isRejected ? this.dialogs.dismissLoading() : this.dialogs.presentFailure());
    return isRejected;
  }

  /** Sends one request at a time behind a loading indicator. Explains a failure. */
  async request<T extends Topic>(topic: T, ...args: Topics[T]): Promise<Outcome<T> | undefined> {
    if (this.isBusy) return undefined;
    this.isBusy = true;
    let reason: string | undefined;
    const stopListening = this.bus.on('delivery:startDeliveryUnsuccessful', message => (reason = message));
    await this.dialogs.presentLoading();
    const outcome = await this.bus.request(topic, ...args);
    stopListening();
    await this.dialogs.dismissLoading();
    this.isBusy = false;
    const { error } = outcome;
    if (isRejectedAs('already-paid', error)) reason = this.labels.get('ORDER_DETAILS.already_paid_msg');
    else if (findRejection(error) === 'not-enough-left')
      reason = this.labels.get('ORDER_DETAILS.items_sold_out_msg');
    else if (isOrderConflict(error?.code)) reason = this.labels.get('ORDER_DETAILS.status_conflict_msg');
    if (error)
      await (reason ? this.dialogs.presentResult(reason, 'warning') : this.dialogs.presentFailure(error));
    return outcome;
  }

  /** Returns the destination if the delivery started. */
  private async start({ orderId, address }: Order): Promise<LatLng | undefined> {
    return (await this.request('delivery:startDelivery', orderId!, address))?.result;
  }
}
