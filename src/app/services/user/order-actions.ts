import { inject, Service } from '@angular/core';
import type { OrderStatus } from '#domain/order/order';
import type { StatusChangeRequest } from '#domain/order/status-transitions';
import { serviceBus } from '#app/bus/service-bus';
import { Functions } from '#app/platform/cloud/functions';
import { ErrorLog } from '#app/platform/log/error-log';

/** Status changes of an order for any role, and the customer's actions on a placed order. */
@Service()
export class OrderActions {
  private readonly bus = serviceBus('user-service');
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('user:cancelOrderByUser', async (orderId, reason, from) => {
      if (await this.changeStatus({ orderId, status: 'Cancelled', reason, from }))
        bus.publish('user:cancelledOrderByUserSuccessfully');
    });
    bus.on('user:setPaymentModeOfOrderByUser', async (mode, orderId) => {
      await this.functions.call('orders-setPaymentMode', { orderId, mode });
      bus.publish('user:setPaymentModeOfOrderByUserSuccessfully');
    });
    bus.on('user:cancelOrder', async orderId => {
      await this.functions.call('users-cancelOrder', { orderId });
      bus.publish('user:cancelOrderSuccess');
    });
    bus.on('user:deletePrdouctFromChatAndOrders', async (orderId, messageId, productId) => {
      await this.functions.call('users-deleteProductFromChatAndOrders', { orderId, messageId, productId });
      bus.publish('user:deleteProductSuccesss');
    });
  }

  /** Returns whether the order now has the requested status. If not, publishes the conflict. */
  async changeStatus(request: StatusChangeRequest): Promise<boolean> {
    const { success, status } = await this.functions.call('orders-changeStatus', request);
    if (!success) this.bus.publish('user:orderStatusConflict', request.orderId, status);
    return success;
  }

  cancelOrderByUser(orderId: number, reason: string, from?: OrderStatus): Promise<boolean | undefined> {
    return this.errors.guard('user-service:cancelOrderByUser', () =>
      this.changeStatus({ orderId, status: 'Cancelled', reason, from }),
    );
  }
}
