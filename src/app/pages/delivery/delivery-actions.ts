import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { ErrorCode } from '#domain/cloud/protocol';
import type { WithId } from '#domain/cloud/values';
import { isAssignedTo } from '#domain/delivery/delivery-status';
import type { Order } from '#domain/order/order';
import type { LatLng } from '#domain/places/geocoding';
import { Bus, type Topic } from '#app/bus/bus';
import { AdminActions, type Message } from '#app/components/admin/admin-actions';
import { NavController } from '#app/platform/ionic';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { CurrentUser } from '#app/services/user/current-user';

/** Whether a request failed because the order was closed or given to another agent after the screen had shown it. */
export const isOrderConflict = (code?: ErrorCode): boolean =>
  code === 'not-found' || code === 'denied' || code === 'invalid';

/** What an agent does with an order, from a card or from its page. Each action reports its own failure. */
@Service()
export class DeliveryActions {
  private readonly actions = inject(AdminActions);
  private readonly bus = inject(Bus);
  private readonly currentUser = inject(CurrentUser);
  private readonly delivery = inject(DeliveryService);
  private readonly dialogs = inject(Dialogs);
  private readonly navigation = inject(NavController);
  private readonly translations = inject(TranslateService);
  private isBusy = false;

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
      void this.navigation.navigateForward('delivery-navigation', { state: { deliveryLatLng, orderId } });
  }

  async reject({ id }: WithId<Order>): Promise<boolean> {
    await this.dialogs.presentLoading(0);
    const isRejected = await this.delivery.rejectOrderByDeliveryAgent(id);
    await (isRejected ? this.dialogs.dismissLoading() : this.dialogs.presentFailure());
    return isRejected;
  }

  /** Sends one request at a time behind a loading indicator. Returns whether it succeeded. */
  async send(request: Message, success: Topic): Promise<boolean> {
    if (this.isBusy) return false;
    this.isBusy = true;
    let reason: string | undefined;
    const explain = (label: string) => () => (reason = this.translations.instant(label) as string);
    const explainConflict = explain('ORDER_DETAILS.status_conflict_msg');
    const subscriptions = [
      this.bus.on('delivery:startDeliveryUnsuccessful', message => (reason = message)),
      this.bus.on('user:orderStatusConflict', explainConflict),
      this.bus.on('requestFailed', (topic, code) => {
        if (topic === request[0] && isOrderConflict(code)) explainConflict();
      }),
      this.bus.on('order:alreadyPaid', explain('ORDER_DETAILS.already_paid_msg')),
    ];
    await this.dialogs.presentLoading(0);
    const failures = [
      'delivery:startDeliveryUnsuccessful',
      'user:orderStatusConflict',
      'order:alreadyPaid',
    ] as const;
    const succeeded = await this.actions.send(request, success, failures);
    for (const unsubscribe of subscriptions) unsubscribe();
    await this.dialogs.dismissLoading();
    this.isBusy = false;
    if (!succeeded)
      await (reason ? this.dialogs.presentResult(reason, 'warning') : this.dialogs.presentFailure());
    return succeeded;
  }

  /** Returns the destination if the delivery started. */
  private async start({ orderId, address }: Order): Promise<LatLng | undefined> {
    let destination: LatLng | undefined;
    const unsubscribe = this.bus.on('delivery:startDeliverySuccess', (startedId, point) => {
      if (startedId === orderId) destination = point;
    });
    const hasStarted = await this.send(
      ['delivery:startDelivery', orderId!, address],
      'delivery:startDeliverySuccess',
    );
    unsubscribe();
    return hasStarted ? destination : undefined;
  }
}
