import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import type { LineCounts } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { serviceBus } from '#app/bus/service-bus';
import { Functions } from '#app/platform/cloud/functions';
import { ErrorLog } from '#app/platform/log/error-log';
import { OrderActions } from './order-actions.ts';

type UnavailableItems = Required<Pick<Order, 'unavailable' | 'unavailablePrice'>>;

/** The staff's actions on a placed order. */
@Service()
export class OrderAdministration {
  private readonly bus = serviceBus('user-service');
  private readonly actions = inject(OrderActions);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);

  initializeSubscriptions(): void {
    const { bus, actions } = this;
    bus.on('user:rejectOrderByAdmin', async orderId => {
      await actions.changeStatus({ orderId, status: 'Rejected' });
      bus.publish('user:rejectedOrderSuccessfully');
    });
    bus.on('user:confirmOrderByAdmin', async (order, orderId) => {
      await actions.changeStatus({ orderId, status: 'Confirmed', pieces: piecesOf(order) });
      bus.publish('user:confirmedOrderSuccessfully');
    });
    bus.on('user:cancelOrderByAdmin', async (orderId, reason, from) => {
      await actions.changeStatus({ orderId, status: 'Cancelled', reason, from });
      bus.publish('user:cancelledOrderSuccessfully');
    });
    bus.on('user:dispatchOrderByAdmin', async (orderId, message) => {
      await actions.changeStatus({ orderId, status: 'Dispatched', message });
      bus.publish('user:dispatchedOrderSuccessfully');
    });
    bus.on('user:deliverOrderByAdmin', async orderId => {
      await actions.changeStatus({ orderId, status: 'Delivered' });
      bus.publish('user:deliveredOrderSuccessfully');
    });
    bus.on('user:returnOrderByAdmin', async (_, refundAmount, { id }, details) => {
      const request = { ...details, order: { id }, refundAmount };
      const { status } = await this.functions.call('orders-returnOrderByAdmin', request);
      // The request was checked before it was sent, so somebody else must have changed the order since.
      if (!status) throw new ApiError('conflict');
      bus.publish('user:returnedOrderSuccessfully');
    });
    bus.onFailure('user:returnOrderByAdmin', code =>
      bus.publish('user:returnedOrderFailure', code === 'conflict'),
    );
    bus.on('user:reviewManualPayment', async (orderId, amount, answer) => {
      const review = { orderId, amount, answer };
      const { success } = await this.functions.call('payments-reviewManualPayment', review);
      if (!success) throw new ApiError('conflict', 'Somebody else has checked the payment');
    });
    bus.on('user:recordManualRefund', async (orderId, amount, outcome) => {
      const { success } = await this.functions.call('orders-recordManualRefund', {
        orderId,
        amount,
        outcome,
      });
      if (!success) throw new ApiError('conflict', 'The refund has changed in the meantime');
    });
    bus.on('user:assignDeliveryAgent', async (agentId, orderId) => {
      await this.functions.call('orders-assignDeliveryAgent', { orderId, agentId });
      bus.publish('user:assignDeliveryAgentSuccess');
    });
    // The products to deliver are listed without pages, so there is never more to load.
    bus.on('user:loadMoreProductsNeedToDeliverForAdmin', () =>
      bus.publish('user:noMoreProductsNeedToDeliverForAdmin'),
    );
    bus.on('user:completeOrder', async (uid, orderId) => {
      await this.functions.call('users-completeOrder', { uid, orderId });
      bus.publish('user:completeOrderSuccess');
    });
  }

  /**
   * Returns the stored counts and their price, which the server calculates, or undefined after a failure. "conflict": the
   * order has been closed, or is no longer the delivery agent's.
   */
  saveUnavailableProducts(
    unavailable: LineCounts,
    { orderId }: Order,
  ): Promise<UnavailableItems | 'conflict' | undefined> {
    return this.errors.guard('order-service:saveUnavailableProducts', async () => {
      try {
        return await this.functions.call('orders-saveUnavailableProducts', {
          orderId: orderId!,
          unavailable,
        });
      } catch (error) {
        if (error instanceof ApiError && (error.code === 'conflict' || error.code === 'not-found'))
          return 'conflict';
        throw error;
      }
    });
  }

  /** Regenerates the order's invoice. `id` is the document id. Any status but "generated" is a failure. */
  async generateInvoice(id: string): Promise<{ status: string }> {
    const invoice = await this.errors.guard('order-service:generateInvoice', () =>
      this.functions.call('orders-generateInvoiceByAdmin', { orderId: id }),
    );
    return invoice ?? { status: 'not_generated' };
  }
}

const piecesOf = ({ products }: Order): LineCounts =>
  Object.fromEntries(
    products.flatMap(({ totalPieces }, index) => (totalPieces ? [[index, totalPieces]] : [])),
  );
