import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import type { OrderStatus } from '#domain/order/order';
import type { StatusChangeRequest } from '#domain/order/status-transitions';
import { serviceBus } from '#app/bus/service-bus';
import { Functions } from '#app/platform/cloud/functions';
import { ErrorLog } from '#app/platform/log/error-log';

/** Status changes of an order for any role, and the customer's cancellation. */
@Service()
export class OrderActions {
  private readonly bus = serviceBus('user-service');
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);

  initializeSubscriptions(): void {
    this.bus.on('user:cancelOrderByUser', async (orderId, reason, from) => {
      await this.changeStatus({ orderId, status: 'Cancelled', reason, from });
      this.bus.publish('user:cancelledOrderByUserSuccessfully');
    });
  }

  /** Throws "conflict" if the order no longer allows the change, because someone else changed it first. */
  async changeStatus(request: StatusChangeRequest): Promise<void> {
    const { success } = await this.functions.call('orders-changeStatus', request);
    if (!success) throw new ApiError('conflict');
  }

  /** Returns whether the order is now cancelled, or undefined if the request failed. */
  cancelOrderByUser(orderId: number, reason: string, from?: OrderStatus): Promise<boolean | undefined> {
    return this.errors.guard('user-service:cancelOrderByUser', async () => {
      const request = { orderId, status: 'Cancelled', reason, from } as const;
      return (await this.functions.call('orders-changeStatus', request)).success;
    });
  }
}
